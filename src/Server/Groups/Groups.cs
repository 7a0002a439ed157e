using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;

namespace Server;

/// <summary>Teams of two who gather for a race: among friends, or against whoever else is looking.</summary>
public sealed partial class Groups(ParkServer server) : Feature(server), IOccupation
{
    private static readonly Refusal NoGame = new("OBE-130", "nothing of that kind is played now");
    private static readonly Refusal NoGroup = new("OBE-131", "join a group first");
    private static readonly Refusal NotTheOwner = new("OBE-132", "only the owner can do that");
    private static readonly Refusal Full = new("OBE-133", "the team is full", "队伍已经满了");
    private static readonly Refusal NotInvited = new("OBE-134", "the invitation does not stand any more");
    private static readonly Refusal InAnotherTeam = new("OBE-109", "the player is in another team");
    private static readonly Refusal NotHere = new("OBE-030", "该玩家不在线");

    private readonly Dictionary<GameType, Action<IReadOnlyList<MatchGroup>>> games = [];
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(2);

    private readonly List<MatchGroup> groups = [];
    private long lastId;

    private Invitations Invitations => Server.Get<Invitations>();

    /// <summary>Lets groups gather for a game.</summary>
    /// <param name="begin">
    /// Gets those who begin: one group, or two who were matched. They stay together until <see cref="End"/> or
    /// <see cref="Release"/>.
    /// </param>
    public void Offer(GameType type, Action<IReadOnlyList<MatchGroup>> begin) => games[type] = begin;

    public GroupTeam? FindTeam(Player player) =>
        groups.SelectMany(group => group.Teams).FirstOrDefault(team => team.Members.Contains(player));

    [Route("game.group.new")]
    public Answer<SCGroupNew> Create(Player player, CSGroupNew request)
    {
        if (!games.ContainsKey(request.Type)) return NoGame;
        if (FindTeam(player) is { } before) Leave(before, player);
        var group = new MatchGroup(++lastId, request.Type, player);
        // Who looks for opponents brings one team; friends race each other in two.
        for (var count = request.Type == GameType.ParkourFree ? 1 : 2; count > 0; count--) group.Teams.Add(new GroupTeam(++lastId, group));
        group.Teams[0].Add(player);
        groups.Add(group);
        Introduce(group, player);
        return new SCGroupNew
        {
            Type = group.Type, GroupId = group.Id, OwnerUid = player.Uid, TeamId = { group.Teams.Select(team => team.Id) }
        };
    }

    [Route("game.group.remove")]
    public Answer<SCGroupRemove> Remove(Player player, CSGroupRemove request)
    {
        if (FindTeam(player)?.Group is not { } group) return NoGroup;
        if (group.Owner != player) return NotTheOwner;
        Dismiss(group);
        return new SCGroupRemove();
    }

    [Route("game.team.invite")]
    public Answer<SCGameTeamInvite> Invite(Player player, CSGameTeamInvite request)
    {
        if (FindTeam(player)?.Group is not { } group || group.Teams.Find(team => team.Id == request.TeamId) is not { } team) return NoGroup;
        if (team.IsFull) return Full;
        if (Server.Get<PlayerInteractions>().FindPlayerOrResident(request.InviteeId) is not { } guest) return NotHere;
        if (guest is Resident called ? !Server.Get<Residents>().TryMakeAvailable(player, called) : FindTeam(guest) is not null)
            return InAnotherTeam;
        var made = new TeamInvitation(team, player, guest);
        if (Invitations.Ask(made, Patience) is { } refusal) return refusal;
        made.Ask();
        if (guest is Resident resident)
        {
            Server.Get<Residents>().Answer(resident, player, () =>
            {
                if (Invitations.Has<TeamInvitation>(asked => asked == made) && Agree(made) is not null)
                    Invitations.End(made, InvitationEnd.Busy);
            });
        }
        return new SCGameTeamInvite();
    }

    [Route("game.team.reply")]
    public Answer<SCGameTeamReply> Reply(Player player, CSGameTeamReply request)
    {
        var asked = Invitations.Find<TeamInvitation>(
            invitation => invitation.To == player && invitation.Team.Id == request.TeamId && invitation.From.Uid == request.InviterId);
        if (asked is null) return request.IsAgree ? NotInvited : new SCGameTeamReply();
        if (request.IsAgree) return Agree(asked) is { } refusal ? refusal : new SCGameTeamReply();
        Invitations.Decline(asked);
        return new SCGameTeamReply();
    }

    [Route("game.team.exit")]
    public Answer<SCGameTeamExit> Exit(Player player, CSGameTeamExit request)
    {
        if (FindTeam(player) is not { } team) return NoGroup;
        Leave(team, player);
        return new SCGameTeamExit();
    }

    /// <summary>Whoever has a team, until the group has parted or its race takes over.</summary>
    bool IOccupation.Occupies(Resident resident) => FindTeam(resident) is not null;

    public override void OnLogout(Player player)
    {
        if (FindTeam(player) is { } team) Leave(team, player);
    }

    /// <summary>Who walks off elsewhere doesn't race; who is called into the race does.</summary>
    public override void OnLeaving(Scene scene, Player player)
    {
        if (FindTeam(player) is { Group.State: not GroupState.Srunning } team) Leave(team, player);
    }

    /// <summary>The game takes over: its players stay together there, and may form other groups after it.</summary>
    public void Release(MatchGroup group)
    {
        groups.Remove(group);
        DropInvitations(group);
    }

    /// <summary>Everybody goes their own way again.</summary>
    public void End(MatchGroup group)
    {
        if (!groups.Remove(group)) return;
        StopSearch(group);
        DropInvitations(group);
        group.Push("game.group.remove_push", new SCGroupRemovePush { Type = group.Type, GroupId = group.Id });
        foreach (var team in group.Teams)
            foreach (var member in team.Members.ToList()) team.Remove(member);
    }

    /// <summary>A newcomer learns of all teams, the empty ones too, before the group that they make.</summary>
    private static void Introduce(MatchGroup group, Player player)
    {
        foreach (var team in group.Teams) player.Push("game.team.info_push", team.Describe());
        player.Push("game.group.push", group.Describe());
    }

    private void DropInvitations(MatchGroup group) =>
        Invitations.End(other => other is TeamInvitation invitation && invitation.Team.Group == group, InvitationEnd.Left, group.Owner);

    /// <summary>Until it succeeds the invitation stands: a place that is taken now may be free again.</summary>
    private Refusal? Agree(TeamInvitation invitation)
    {
        var (team, guest) = (invitation.Team, invitation.To);
        if (team.IsFull) return Full;
        if (FindTeam(guest) is not null || guest is Resident called && !Server.Get<Residents>().IsAvailable(called, invitation.From))
            return InAnotherTeam;
        Invitations.AcceptInvitation(invitation, other => other.Team.Group == team.Group);
        // Or a duel would begin beneath the panel.
        Invitations.End(other => other.Scene is not null && other.From == guest, InvitationEnd.Busy, guest);
        invitation.Answer(isAgreed: true);
        var others = team.Group.Members.ToList();
        team.Add(guest);
        (guest as Resident)?.Occupation = this;
        foreach (var other in others) other.Push("game.team.info_push", team.Describe());
        Introduce(team.Group, guest);
        return null;
    }

    /// <summary>The owner goes, and the others read why their panel closes.</summary>
    private void Dismiss(MatchGroup group)
    {
        foreach (var other in group.Members.Where(member => member != group.Owner))
            Notices.ShowToast(other, $"{group.Owner.Name}解散了队伍");
        End(group);
    }

    private void Leave(GroupTeam team, Player player)
    {
        var group = team.Group;
        if (group.Owner == player)
        {
            Dismiss(group);
            return;
        }
        StopSearch(group);
        team.Remove(player);
        foreach (var other in group.Members) Notices.ShowToast(other, $"{player.Name}离开了队伍");
        group.Push("game.team.info_push", team.Describe());
    }
}
