using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using MatchState = DefProto.Match.Types.State;

namespace Server;

/// <summary>The search for opponents, until both sides agree.</summary>
public sealed partial class Groups
{
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(6);
    private static readonly TimeSpan ConfirmTime = TimeSpan.FromSeconds(20);

    /// <summary>Between whom nothing came of it: others have their turn first.</summary>
    private readonly RateLimit<(long, long)> encounters = new(server.Clock, TimeSpan.FromMinutes(3), atOnce: 1);

    [Route("game.match.begin")]
    public Answer<SCMatchBegin> Search(Player player, CSMatchBegin request)
    {
        if (FindTeam(player)?.Group is not { } group) return NoGroup;
        if (group.Owner != player) return NotTheOwner;
        if (group.Search is MatchState.Matching or MatchState.Matched
            || group.State != GroupState.Spreparing
            || !group.Teams.TrueForAll(team => team.IsFull))
            return NoGame;
        var begin = group.SearchBegin = Server.Clock.Milliseconds;
        Tell(group, MatchState.Matching);
        var others = groups.Find(other => other != group && other.Type == group.Type && other.Search == MatchState.Matching
            && encounters.Allows((group.Owner.Uid, other.Owner.Uid)));
        if (others is not null) Match(group, others);
        else Server.Clock.After(SearchTime, () => MatchWithResidents(group, begin));
        return new SCMatchBegin();
    }

    /// <summary>The owner of a group of friends begins; whoever was matched agrees.</summary>
    [Route("game.match.ready")]
    public Answer<SCMatchReady> Confirm(Player player, CSMatchReady request)
    {
        if (FindTeam(player)?.Group is not { } group || group.State != GroupState.Spreparing) return NoGroup;
        if (group.Type != GameType.ParkourFree)
        {
            if (group.Owner != player) return NotTheOwner;
            if (!group.Teams.TrueForAll(team => team.IsFull)) return NoGame;
            Begin(group);
            return new SCMatchReady();
        }
        if (group.Opponent is not { } opponent) return NoGame;
        group.HasConfirmed = true;
        // One speaks for the team; the other is not asked any more.
        if (opponent.HasConfirmed) Begin(group, opponent);
        else
        {
            group.Push(
                "game.match.state_push",
                new SCMatchStatePush
                {
                    State = MatchState.Matched, CancelTimestamp = group.ConfirmEnd, IsReady = true, MatchingTimestamp = group.SearchBegin
                });
        }
        return new SCMatchReady();
    }

    [Route("game.match.cancel")]
    public Answer<SCMatchCancel> Cancel(Player player, CSMatchCancel request)
    {
        if (FindTeam(player)?.Group is not { } group) return NoGroup;
        if (group.Opponent is null && group.Owner != player) return NotTheOwner;
        if (StopSearch(group)) Notices.TellWhoStopped(player, group.Members);
        return new SCMatchCancel();
    }

    private static void Tell(MatchGroup group, MatchState state, long deadline = 0, bool isReady = false)
    {
        group.Search = state;
        (group.HasConfirmed, group.ConfirmEnd) = (false, deadline);
        group.Push(
            "game.match.state_push",
            new SCMatchStatePush
            {
                State = state, CancelTimestamp = deadline, IsReady = isReady, MatchingTimestamp = group.SearchBegin
            });
    }

    private void Match(MatchGroup one, MatchGroup other)
    {
        (one.Opponent, other.Opponent) = (other, one);
        var deadline = Server.Clock.Milliseconds + (long)ConfirmTime.TotalMilliseconds;
        Tell(one, MatchState.Matched, deadline);
        Tell(other, MatchState.Matched, deadline);
        Server.Clock.After(ConfirmTime, () =>
        {
            if (one.ConfirmEnd == deadline) StopSearch(one.HasConfirmed ? other : one);
        });
    }

    /// <summary>When nobody else looks for a race, two residents do.</summary>
    private void MatchWithResidents(MatchGroup group, long search)
    {
        if (group.Search != MatchState.Matching || group.SearchBegin != search) return;
        var residents = Server.Get<Residents>();
        var first = residents.Invite(group.Members);
        var others = new MatchGroup(++lastId, group.Type, first);
        var team = new GroupTeam(++lastId, others);
        others.Teams.Add(team);
        groups.Add(others);
        foreach (var runner in (Resident[])[first, residents.Invite([.. group.Members, first])])
        {
            team.Add(runner);
            runner.Occupation = this;
        }
        Match(group, others);
        others.HasConfirmed = true;
    }

    /// <summary>A group gives up its search, and its opponents read that. Residents who were only there for this match go.</summary>
    /// <returns>Whether there was one.</returns>
    private bool StopSearch(MatchGroup group)
    {
        if (group.State != GroupState.Spreparing || group.Search is not (MatchState.Matching or MatchState.Matched)) return false;
        var opponent = group.Opponent;
        group.Opponent = null;
        Tell(group, MatchState.Cancel);
        if (opponent is null) return true;
        opponent.Opponent = null;
        encounters.TryTake((group.Owner.Uid, opponent.Owner.Uid));
        encounters.TryTake((opponent.Owner.Uid, group.Owner.Uid));
        Tell(opponent, MatchState.Cancel, isReady: true);
        if (opponent.Owner is Resident) groups.Remove(opponent);
        return true;
    }

    private void Begin(params MatchGroup[] sides)
    {
        foreach (var side in sides) side.State = GroupState.Srunning;
        games[sides[0].Type](sides);
    }
}
