using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>The teams: the host adds and dismisses them, players come and go while there is time.</summary>
public sealed partial class Contests
{
    private const int MostTeams = 6;
    private const int LongestName = 12;

    private static readonly Refusal NoTeam = new("OBE-115", "there is no such team");
    private static readonly Refusal IsFull = new("OBE-116", "队伍已满");
    private static readonly Refusal Needed = new("OBE-117", "the team needs everybody");
    private static readonly Refusal BadName = new("OBE-118", "队伍名字不能超过12个字符");

    private static readonly string[] Names = ["红苹果", "青柠", "蓝莓", "蜜桃", "葡萄", "香蕉"];

    private readonly SortedDictionary<int, ContestTeam> teams = [];

    internal IReadOnlyCollection<ContestTeam> Teams => teams.Values;

    [Route("room.team.new")]
    public Answer<SCTeamNew> New(Player player, Scene scene, CSTeamNew request)
    {
        if (!IsHost(player)) return NotTheHost;
        if (phase != Phase.Ready || teams.Count >= MostTeams) return NotNow;
        var team = AddTeam();
        PushTeams([team], added: [team.Id]);
        return new SCTeamNew();
    }

    [Route("room.team.dismiss")]
    public Answer<SCTeamDismiss> Dismiss(Player player, Scene scene, CSTeamDismiss request)
    {
        if (!IsHost(player)) return NotTheHost;
        if (phase != Phase.Ready) return NotNow;
        if (!teams.ContainsKey(request.Id)) return NoTeam;
        DropTeams(team => team.Id == request.Id);
        return new SCTeamDismiss();
    }

    [Route("room.team.join")]
    public Answer<SCTeamJoin> Join(Player player, Scene scene, CSTeamJoin request)
    {
        if (phase is not (Phase.Ready or Phase.Start) || IsHost(player)) return NotNow;
        if (FindTeam(request.Id) is not { } team) return NoTeam;
        var before = FindTeam(player)?.Team;
        if (before == team) return new SCTeamJoin();
        if (IsNeeded(before)) return Needed;
        if (team.Players.Count >= MostMates && (player is Resident || !MakeRoom(team))) return IsFull;
        foreach (var mate in team.Players)
            if (visits.GetValueOrDefault(player)?.Callers.Contains(mate.PlayerId) == true)
                Server.Get<Relationships>().Strengthen(mate.PlayerId, player.Uid, Relationship.Played);
        Remove(before, player.Uid);
        var role = player.Account.User.Roles.FirstOrDefault();
        team.Players.Add(
            new TeamMate { PlayerId = player.Uid, NickName = role?.NickName ?? player.Name, Avatar = role?.Avatar ?? 0 });
        PushTeams(before is null ? [team] : [before, team]);
        if (phase == Phase.Ready && host is Resident && Visitors.Any(IsSinging)) Notices.ShowToast(player, "等唱歌的人下台，比赛就开始");
        return new SCTeamJoin();
    }

    [Route("room.team.exit")]
    public Answer<SCTeamExit> Exit(Player player, Scene scene, CSTeamExit request)
    {
        if (FindTeam(player)?.Team is not { } team) return new SCTeamExit();
        if (phase is not (Phase.Ready or Phase.Start)) return NotNow;
        if (IsNeeded(team)) return Needed;
        Remove(team, player.Uid);
        PushTeams([team]);
        return new SCTeamExit();
    }

    [Route("room.team.update")]
    public Answer<SCTeamUpdate> Rename(Player player, Scene scene, CSTeamUpdate request)
    {
        if (FindTeam(player)?.Team is not { } team || team.Id != request.Id) return NoTeam;
        var name = TextFilter.Clean(request.Name);
        if (name.Length is 0 or > LongestName) return BadName;
        if (TextFilter.IsForbidden(name)) return Chat.Forbidden;
        team.Name = name;
        PushTeams([team]);
        return new SCTeamUpdate();
    }

    /// <summary>A player calls somebody into their own team. Residents come after a moment.</summary>
    [Route("room.team.invite")]
    public Answer<SCTeamInvite> Invite(Player player, Scene scene, CSTeamInvite request)
    {
        if (FindTeam(player)?.Team is not { } team || team.Id != request.TeamId) return NoTeam;
        if (scene.Find(request.TargetPlayerId) is not { } guest || IsHost(guest)) return NotNow;
        if (Server.Get<Invitations>().Ask(player.Uid, guest.Uid, typeof(Contests)) is { } refusal) return refusal;
        var invitation = new SCTeamInvite { TeamId = team.Id, SrcPlayerId = player.Uid };
        visits.GetValueOrDefault(guest)?.Callers.Add(player.Uid);
        guest.Push("room.team.invite_push", invitation);
        if (guest is Resident)
        {
            Server.Clock.After(
                TimeSpan.FromSeconds(1 + Server.Random.NextDouble()), () => Join(guest, scene, new CSTeamJoin { Id = team.Id }));
        }
        return invitation;
    }

    /// <summary>Each team has a room of its own; all who are there hear the punishment.</summary>
    internal override bool MayHear(Player player, string room) =>
        FindTeam(player)?.Team.ChannelId == room || (result?.ChannelId == room && IsPlace(player.Scene));

    internal ContestTeam? FindTeam(long id) => id is > 0 and <= int.MaxValue ? teams.GetValueOrDefault((int)id) : null;

    /// <summary>The team that a player is in, and their part in it.</summary>
    internal (ContestTeam Team, TeamMate Mate)? FindTeam(Player player)
    {
        foreach (var (team, mate) in Mates())
            if (mate.PlayerId == player.Uid) return (team, mate);
        return null;
    }

    /// <summary>Tells everybody how some teams stand now.</summary>
    internal void PushTeams(IEnumerable<ContestTeam> changed, IEnumerable<int>? added = null, IEnumerable<int>? removed = null)
    {
        var update = new SCTeamInfo { Teams = { changed }, AddTeams = { added ?? [] }, DelTeams = { removed ?? [] } };
        foreach (var player in Visitors) player.Push("room.team.update_push", update);
    }

    private static void Remove(ContestTeam? team, long uid)
    {
        if (team?.Players.FirstOrDefault(mate => mate.PlayerId == uid) is { } mate) team.Players.Remove(mate);
    }

    /// <summary>Just before the game, nobody may leave a team too small to play.</summary>
    private bool IsNeeded(ContestTeam? team) => phase == Phase.Start && team?.Players.Count == FewestMates;

    private IEnumerable<(ContestTeam Team, TeamMate Mate)> Mates() =>
        teams.Values.SelectMany(team => team.Players.Select(mate => (team, mate)));

    private ContestTeam AddTeam()
    {
        var id = teams.Count > 0 ? teams.Keys.Max() + 1 : 1;
        var name = Array.Find(Names, name => teams.Values.All(team => team.Name != name)) ?? $"队伍{id}";
        return teams[id] = new ContestTeam { Id = id, Name = name, ChannelId = Guid.NewGuid().ToString("N") };
    }

    private void DropTeams(Func<ContestTeam, bool> condition)
    {
        var dropped = teams.Values.Where(condition).Select(team => team.Id).ToList();
        foreach (var id in dropped) teams.Remove(id);
        if (dropped.Count > 0) PushTeams([], removed: dropped);
    }

    /// <summary>Takes those out of the teams who have gone, and the host while there is time for another one to come.</summary>
    private void DropAbsent()
    {
        var changed = new HashSet<ContestTeam>();
        foreach (var (team, mate) in Mates().ToArray())
        {
            if (IsHere(mate.PlayerId) && (mate.PlayerId != host?.Uid || phase == Phase.Start)) continue;
            team.Players.Remove(mate);
            changed.Add(team);
        }
        if (changed.Count > 0) PushTeams(changed);
    }
}
