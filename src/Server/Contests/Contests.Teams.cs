using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>
/// Handles the teams of a contest. The host adds and removes teams, and players join or leave them before the game starts.
/// </summary>
public sealed partial class Contests
{
    private const int MaxTeams = 6;
    private const int MaxNameLength = 12;

    private static readonly Refusal NoTeam = new("OBE-115", "there is no such team");
    private static readonly Refusal IsFull = new("OBE-116", "队伍已满");
    private static readonly Refusal MemberNeeded = new("OBE-117", "the team needs everybody");
    private static readonly Refusal BadName = new("OBE-118", "队伍名字不能超过12个字符");

    private static readonly string[] Names = ["红苹果", "青柠", "蓝莓", "蜜桃", "葡萄", "香蕉"];

    private readonly SortedDictionary<int, ContestTeam> teams = [];

    /// <summary>The uids of the players who have renamed a team. The keys are the ids of the teams.</summary>
    private readonly Dictionary<int, long> renamers = [];

    internal IReadOnlyCollection<ContestTeam> Teams => teams.Values;

    [Route("room.team.new")]
    public Answer<SCTeamNew> CreateTeam(Player player, Scene scene, CSTeamNew request)
    {
        if (!TryActAsHost(player)) return NotTheHost;
        if (phase != Phase.Ready || teams.Count >= MaxTeams) return NotNow;
        var team = AddTeam();
        PushTeams([team], addedIds: [team.Id]);
        return new SCTeamNew();
    }

    [Route("room.team.dismiss")]
    public Answer<SCTeamDismiss> DismissTeam(Player player, Scene scene, CSTeamDismiss request)
    {
        if (!TryActAsHost(player)) return NotTheHost;
        if (phase != Phase.Ready) return NotNow;
        if (!teams.ContainsKey(request.Id)) return NoTeam;
        RemoveTeams(team => team.Id == request.Id);
        return new SCTeamDismiss();
    }

    [Route("room.team.join")]
    public Answer<SCTeamJoin> JoinTeam(Player player, Scene scene, CSTeamJoin request)
    {
        if (phase is not (Phase.Ready or Phase.Start) || IsHost(player) || !IsContestScene(scene)) return NotNow;
        if (FindTeam(request.Id) is not { } team) return NoTeam;
        var previousTeam = FindTeam(player)?.Team;
        if (previousTeam == team) return new SCTeamJoin();
        if (NeedsAllMembers(previousTeam)) return MemberNeeded;
        if (team.Players.Count >= MaxTeamSize && (player is Resident || !TryRemoveResident(team))) return IsFull;
        foreach (var mate in team.Players)
            if (visits.GetValueOrDefault(player)?.InviterUids.Contains(mate.PlayerId) == true)
                Server.Get<Relationships>().StrengthenRelationship(mate.PlayerId, player.Uid, Relationship.Played);
        RemoveMember(previousTeam, player.Uid);
        var role = player.Account.User.Roles.FirstOrDefault();
        team.Players.Add(
            new TeamMate { PlayerId = player.Uid, NickName = role?.NickName ?? player.Name, Avatar = role?.Avatar ?? 0 });
        PushTeams(previousTeam is null ? [team] : [previousTeam, team]);
        if (phase == Phase.Ready && host is Resident && Visitors.Any(IsSinging)) Notices.ShowToast(player, "等唱歌的人下台，比赛就开始");
        return new SCTeamJoin();
    }

    [Route("room.team.exit")]
    public Answer<SCTeamExit> LeaveTeam(Player player, Scene scene, CSTeamExit request)
    {
        if (FindTeam(player)?.Team is not { } team) return new SCTeamExit();
        if (phase is not (Phase.Ready or Phase.Start)) return NotNow;
        if (NeedsAllMembers(team)) return MemberNeeded;
        RemoveMember(team, player.Uid);
        PushTeams([team]);
        return new SCTeamExit();
    }

    [Route("room.team.update")]
    public Answer<SCTeamUpdate> RenameTeam(Player player, Scene scene, CSTeamUpdate request)
    {
        if (FindTeam(player)?.Team is not { } team || team.Id != request.Id) return NoTeam;
        var name = TextFilter.Clean(request.Name);
        if (name.Length is 0 or > MaxNameLength) return BadName;
        if (TextFilter.ContainsForbiddenWord(name)) return Chat.Forbidden;
        (team.Name, renamers[team.Id]) = (name, player.Uid);
        NamePlayerToOthers(player, $"{player.Name}给队伍改了名字");
        PushTeams([team]);
        return new SCTeamUpdate();
    }

    /// <summary>Invites another player or a resident into the player's team. Residents join after a moment.</summary>
    [Route("room.team.invite")]
    public Answer<SCTeamInvite> InviteToTeam(Player player, Scene scene, CSTeamInvite request)
    {
        if (FindTeam(player)?.Team is not { } team || team.Id != request.TeamId) return NoTeam;
        if (scene.Find(request.TargetPlayerId) is not { } invitee || IsHost(invitee)) return NotNow;
        if (Server.Get<Invitations>().CheckCanInvite(player.Uid, invitee.Uid, typeof(Contests)) is { } refusal) return refusal;
        var invitation = new SCTeamInvite { TeamId = team.Id, SrcPlayerId = player.Uid };
        visits.GetValueOrDefault(invitee)?.InviterUids.Add(player.Uid);
        invitee.Push("room.team.invite_push", invitation);
        if (invitee is Resident)
        {
            Server.Clock.RunAfter(
                TimeSpan.FromSeconds(1 + Server.Random.NextDouble()), () => JoinTeam(invitee, scene, new CSTeamJoin { Id = team.Id }));
        }
        return invitation;
    }

    /// <summary>
    /// Each team has its own voice room. During the losers' punishment, all teams and the host share one. Players at the closed stage can't
    /// use them, because the others wouldn't see who is speaking.
    /// </summary>
    internal override bool CanJoinVoiceRoom(Player player, string room) =>
        (IsVisibleIn("main", player) || IsWithOthers(player))
        && (FindTeam(player)?.Team.ChannelId == room
            || (phase == Phase.Show && result!.ChannelId == room && HasVoiceRoom(player)));

    /// <summary>Returns whether a player talks in one of the contest's voice rooms now.</summary>
    internal bool HasVoiceRoom(Player player) => FindTeam(player) is not null || (phase == Phase.Show && IsHost(player));

    internal ContestTeam? FindTeam(long teamId) => teamId is > 0 and <= int.MaxValue ? teams.GetValueOrDefault((int)teamId) : null;

    /// <summary>Returns a player's team and their own entry in it, or null if they have no team.</summary>
    internal (ContestTeam Team, TeamMate Mate)? FindTeam(Player player)
    {
        foreach (var (team, mate) in GetAllMembers())
            if (mate.PlayerId == player.Uid) return (team, mate);
        return null;
    }

    /// <summary>Sends the current state of some teams to all players in the woods and at the stage.</summary>
    internal void PushTeams(IEnumerable<ContestTeam> changedTeams, IEnumerable<int>? addedIds = null, IEnumerable<int>? removedIds = null)
    {
        var update = new SCTeamInfo { Teams = { changedTeams }, AddTeams = { addedIds ?? [] }, DelTeams = { removedIds ?? [] } };
        foreach (var player in Visitors) player.Push("room.team.update_push", update);
    }

    private void RemoveMember(ContestTeam? team, long uid)
    {
        if (team?.Players.FirstOrDefault(mate => mate.PlayerId == uid) is not { } mate) return;
        team.Players.Remove(mate);
        // Replace a name that this player has chosen, because nobody could tell any more who is responsible for it.
        if (renamers.GetValueOrDefault(team.Id) == uid) GiveUsualName(team);
    }

    private void GiveUsualName(ContestTeam team)
    {
        renamers.Remove(team.Id);
        team.Name = Array.Find(Names, name => teams.Values.All(other => other.Name != name)) ?? $"队伍{team.Id}";
    }

    /// <summary>
    /// Returns whether a team would be too small without one of its members. Members can't leave such a team during the countdown.
    /// </summary>
    private bool NeedsAllMembers(ContestTeam? team) => phase == Phase.Start && team?.Players.Count == MinTeamSize;

    private IEnumerable<(ContestTeam Team, TeamMate Mate)> GetAllMembers() =>
        teams.Values.SelectMany(team => team.Players.Select(mate => (team, mate)));

    private ContestTeam AddTeam()
    {
        var team = new ContestTeam { Id = teams.Count > 0 ? teams.Keys.Max() + 1 : 1, ChannelId = Guid.NewGuid().ToString("N") };
        GiveUsualName(team);
        return teams[team.Id] = team;
    }

    private void RemoveTeams(Func<ContestTeam, bool> condition)
    {
        var dropped = teams.Values.Where(condition).Select(team => team.Id).ToList();
        foreach (var id in dropped) teams.Remove(id);
        if (dropped.Count > 0) PushTeams([], removedIds: dropped);
    }

    /// <summary>
    /// Removes team members who have left the woods and the stage. Before the countdown, it also removes a member who has become the host.
    /// </summary>
    private void RemoveAbsentMembers()
    {
        var changed = new HashSet<ContestTeam>();
        foreach (var (team, mate) in GetAllMembers().ToArray())
        {
            if (IsInContestArea(mate.PlayerId) && (mate.PlayerId != host?.Uid || phase == Phase.Start)) continue;
            RemoveMember(team, mate.PlayerId);
            changed.Add(team);
        }
        if (changed.Count > 0) PushTeams(changed);
    }
}
