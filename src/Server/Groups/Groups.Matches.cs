using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using MatchState = DefProto.Match.Types.State;

namespace Server;

/// <summary>Finds opponents for groups that want to race, and waits until both sides agree.</summary>
public sealed partial class Groups
{
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(6);
    private static readonly TimeSpan ConfirmTime = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Limits how often a group's owner races against strangers. In between, they race against residents. Otherwise, players who never
    /// agree to a match, or leave at once, could keep others from racing.
    /// </summary>
    private readonly RateLimit<long> matchLimit = new(server.Clock, TimeSpan.FromMinutes(2), atOnce: 2);

    [Route("game.match.begin")]
    public Answer<SCMatchBegin> StartOpponentSearch(Player player, CSMatchBegin request)
    {
        if (FindTeam(player)?.Group is not { } group) return NoGroup;
        if (group.Owner != player) return NotTheOwner;
        if (group.SearchState is MatchState.Matching or MatchState.Matched
            || group.State != GroupState.Spreparing
            || group.Type != GameType.ParkourFree
            || !group.Teams.TrueForAll(team => team.IsFull))
            return NoGame;
        var begin = group.SearchBegin = Server.Clock.Milliseconds;
        SetSearchState(group, MatchState.Matching);
        var opponents = groups.Where(other => other != group && other.Type == group.Type && other.SearchState == MatchState.Matching
                && (HasFriendIn(other) || (matchLimit.IsUseAllowed(group.Owner.Uid) && matchLimit.IsUseAllowed(other.Owner.Uid)))
                && Server.Get<PlayerInteractions>().CanBeOpponents(group.Members, other.Members))
            .MaxBy(HasFriendIn);
        if (opponents is not null)
        {
            if (!HasFriendIn(opponents))
                foreach (var side in (MatchGroup[])[group, opponents]) matchLimit.AddUse(side.Owner.Uid);
            PairGroups(group, opponents);
        }
        else Server.Clock.RunAfter(SearchTime, () => MatchWithResidents(group, begin));
        return new SCMatchBegin();

        bool HasFriendIn(MatchGroup other) =>
            group.Members.Any(member => member is not Resident && other.Members.Any(
                opponent => opponent is not Resident && Server.Get<Friends>().AreFriends(member.Uid, opponent.Uid)));
    }

    /// <summary>Starts the race if the group has two teams. Otherwise, accepts the opponents that were found for the group.</summary>
    [Route("game.match.ready")]
    public Answer<SCMatchReady> ConfirmMatch(Player player, CSMatchReady request)
    {
        if (FindTeam(player)?.Group is not { } group || group.State != GroupState.Spreparing) return NoGroup;
        if (group.Type != GameType.ParkourFree)
        {
            if (group.Owner != player) return NotTheOwner;
            if (!group.Teams.TrueForAll(team => team.IsFull)) return NoGame;
            StartGame(group);
            return new SCMatchReady();
        }
        if (group.Opponent is not { } opponent) return NoGame;
        group.HasConfirmed = true;
        // Start when both groups have accepted. Until then, show this group that it has to wait.
        if (opponent.HasConfirmed) StartGame(group, opponent);
        else
        {
            group.PushToMembers(
                "game.match.state_push",
                new SCMatchStatePush
                {
                    State = MatchState.Matched, CancelTimestamp = group.ConfirmDeadline, IsReady = true,
                    MatchingTimestamp = group.SearchBegin
                });
        }
        return new SCMatchReady();
    }

    [Route("game.match.cancel")]
    public Answer<SCMatchCancel> CancelOpponentSearch(Player player, CSMatchCancel request)
    {
        if (FindTeam(player)?.Group is not { } group) return NoGroup;
        if (group.Opponent is null && group.Owner != player) return NotTheOwner;
        if (StopOpponentSearch(group)) Notices.ShowWhoCancelledSearch(player, group.Members);
        return new SCMatchCancel();
    }

    private static void SetSearchState(MatchGroup group, MatchState state, long deadline = 0, bool isReady = false)
    {
        group.SearchState = state;
        (group.HasConfirmed, group.ConfirmDeadline) = (false, deadline);
        group.PushToMembers(
            "game.match.state_push",
            new SCMatchStatePush
            {
                State = state, CancelTimestamp = deadline, IsReady = isReady, MatchingTimestamp = group.SearchBegin
            });
    }

    private void PairGroups(MatchGroup first, MatchGroup second)
    {
        (first.Opponent, second.Opponent) = (second, first);
        var deadline = Server.Clock.Milliseconds + (long)ConfirmTime.TotalMilliseconds;
        SetSearchState(first, MatchState.Matched, deadline);
        SetSearchState(second, MatchState.Matched, deadline);
        Server.Clock.RunAfter(ConfirmTime, () =>
        {
            if (first.ConfirmDeadline == deadline) StopOpponentSearch(first.HasConfirmed ? second : first);
        });
    }

    /// <summary>Lets two residents race against a group that has found no other opponents.</summary>
    private void MatchWithResidents(MatchGroup group, long searchBegin)
    {
        if (group.SearchState != MatchState.Matching || group.SearchBegin != searchBegin) return;
        var residents = Server.Get<Residents>();
        var first = residents.ChooseResidentForMiniGame(group.Members);
        var opponents = new MatchGroup(++lastId, group.Type, first);
        var team = new GroupTeam(++lastId, opponents);
        opponents.Teams.Add(team);
        groups.Add(opponents);
        foreach (var runner in (Resident[])[first, residents.ChooseResidentForMiniGame([.. group.Members, first])])
        {
            team.AddMember(runner);
            runner.Occupation = this;
        }
        PairGroups(group, opponents);
        opponents.HasConfirmed = true;
    }

    /// <summary>Cancels a group's search for opponents or its upcoming match. Returns whether there was anything to cancel.</summary>
    private bool StopOpponentSearch(MatchGroup group)
    {
        if (group.State != GroupState.Spreparing || group.SearchState is not (MatchState.Matching or MatchState.Matched)) return false;
        var opponent = group.Opponent;
        group.Opponent = null;
        SetSearchState(group, MatchState.Cancel);
        if (opponent is null) return true;
        opponent.Opponent = null;
        // Name the group's owner, so that players who never agree to a match can be blocked.
        foreach (var member in opponent.Members) Notices.ShowToast(member, $"{group.Owner.Name}的队伍没有确认");
        SetSearchState(opponent, MatchState.Cancel, isReady: true);
        if (opponent.Owner is Resident) groups.Remove(opponent);
        return true;
    }

    private void StartGame(params MatchGroup[] sides)
    {
        foreach (var side in sides) side.State = GroupState.Srunning;
        gameStarters[sides[0].Type](sides);
    }
}
