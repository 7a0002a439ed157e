using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;

namespace Server;

/// <summary>
/// Lets players form groups for a race. A group has two teams that race against each other, or one team that looks for opponents.
/// </summary>
public sealed partial class Groups(ParkServer server) : Feature(server), IOccupation
{
    private static readonly Refusal NoGame = new("OBE-130", "nothing of that kind is played now");
    private static readonly Refusal NoGroup = new("OBE-131", "join a group first");
    private static readonly Refusal NotTheOwner = new("OBE-132", "only the owner can do that");
    private static readonly Refusal Full = new("OBE-133", "the team is full", "队伍已经满了");
    private static readonly Refusal NotInvited = new("OBE-134", "the invitation does not stand any more");
    private static readonly Refusal InAnotherTeam = new("OBE-109", "the player is in another team");
    private static readonly Refusal NotHere = new("OBE-030", "该玩家不在线");

    private readonly Dictionary<GameType, Action<IReadOnlyList<MatchGroup>>> gameStarters = [];
    private static readonly TimeSpan InvitationTime = TimeSpan.FromMinutes(2);

    private readonly List<MatchGroup> groups = [];
    private long lastId;

    private Invitations Invitations => Server.Get<Invitations>();

    /// <summary>Registers a game that groups can play.</summary>
    /// <param name="startGame">Starts the game for one group or two matched ones. It must also call <see cref="Disband"/> or
    /// <see cref="ReleaseGroup"/> for each group.</param>
    public void RegisterGame(GameType type, Action<IReadOnlyList<MatchGroup>> startGame) => gameStarters[type] = startGame;

    public GroupTeam? FindTeam(Player player) =>
        groups.SelectMany(group => group.Teams).FirstOrDefault(team => team.Members.Contains(player));

    [Route("game.group.new")]
    public Answer<SCGroupNew> CreateGroup(Player player, CSGroupNew request)
    {
        if (!gameStarters.ContainsKey(request.Type)) return NoGame;
        if (FindTeam(player) is { } oldTeam) RemoveFromTeam(oldTeam, player);
        var group = new MatchGroup(++lastId, request.Type, player);
        // A group that looks for opponents has one team. Friends who race against each other need two.
        for (var count = request.Type == GameType.ParkourFree ? 1 : 2; count > 0; count--) group.Teams.Add(new GroupTeam(++lastId, group));
        group.Teams[0].AddMember(player);
        groups.Add(group);
        PushGroup(group, player);
        return new SCGroupNew
        {
            Type = group.Type, GroupId = group.Id, OwnerUid = player.Uid, TeamId = { group.Teams.Select(team => team.Id) }
        };
    }

    [Route("game.group.remove")]
    public Answer<SCGroupRemove> DisbandOwnGroup(Player player, CSGroupRemove request)
    {
        if (FindTeam(player)?.Group is not { } group) return NoGroup;
        if (group.Owner != player) return NotTheOwner;
        DisbandWithNotice(group);
        return new SCGroupRemove();
    }

    [Route("game.team.invite")]
    public Answer<SCGameTeamInvite> InviteToTeam(Player player, CSGameTeamInvite request)
    {
        if (FindTeam(player)?.Group is not { } group || group.Teams.Find(team => team.Id == request.TeamId) is not { } team) return NoGroup;
        if (team.IsFull) return Full;
        if (Server.Get<PlayerInteractions>().FindPlayerOrResident(request.InviteeId) is not { } invitee) return NotHere;
        // Clients only know the names of players in the same scene. Otherwise, the invitation would have no name.
        if (invitee is not Resident && (player.Scene is null || invitee.Scene != player.Scene)) return NotHere;
        if (invitee is Resident invitedResident
            ? !Server.Get<Residents>().TryMakeResidentAvailable(player, invitedResident) : FindTeam(invitee) is not null)
            return InAnotherTeam;
        var invitation = new TeamInvitation(team, player, invitee);
        if (Invitations.RequestInvitation(invitation, InvitationTime) is { } refusal) return refusal;
        invitation.NotifyInvitee();
        if (invitee is Resident resident)
        {
            Server.Get<Residents>().AnswerAfterMoment(resident, player, () =>
            {
                if (Invitations.Has<TeamInvitation>(asked => asked == invitation) && AcceptInvitation(invitation) is not null)
                    Invitations.End(invitation, InvitationEnd.Busy);
            });
        }
        return new SCGameTeamInvite();
    }

    [Route("game.team.reply")]
    public Answer<SCGameTeamReply> AnswerInvitation(Player player, CSGameTeamReply request)
    {
        var asked = Invitations.Find<TeamInvitation>(
            invitation => invitation.To == player && invitation.Team.Id == request.TeamId && invitation.From.Uid == request.InviterId);
        if (asked is null) return request.IsAgree ? NotInvited : new SCGameTeamReply();
        if (request.IsAgree) return AcceptInvitation(asked) is { } refusal ? refusal : new SCGameTeamReply();
        Invitations.Decline(asked);
        return new SCGameTeamReply();
    }

    [Route("game.team.exit")]
    public Answer<SCGameTeamExit> ExitTeam(Player player, CSGameTeamExit request)
    {
        if (FindTeam(player) is not { } team) return NoGroup;
        RemoveFromTeam(team, player);
        return new SCGameTeamExit();
    }

    /// <summary>Residents stay occupied as long as they are in a team.</summary>
    bool IOccupation.Occupies(Resident resident) => FindTeam(resident) is not null;

    public override void OnLogout(Player player)
    {
        if (FindTeam(player) is { } team) RemoveFromTeam(team, player);
    }

    /// <summary>
    /// Separates two players who have formed a group, because one has blocked the other. The owner of the group stays in it. Does nothing
    /// if the race has begun.
    /// </summary>
    internal void SeparateAfterBlock(Player player, Player blocked)
    {
        if (FindTeam(player) is not { Group: { State: not GroupState.Srunning } group } || !group.Members.Contains(blocked)) return;
        var leaver = group.Owner == player ? blocked : player;
        RemoveFromTeam(FindTeam(leaver)!, leaver);
    }

    /// <summary>Players who go to another scene leave their team, unless the race takes them there.</summary>
    public override void OnLeaving(Scene scene, Player player)
    {
        if (FindTeam(player) is { Group.State: not GroupState.Srunning } team) RemoveFromTeam(team, player);
    }

    /// <summary>Removes a group whose race is starting, so that its players can form new groups later.</summary>
    public void ReleaseGroup(MatchGroup group)
    {
        groups.Remove(group);
        EndInvitationsToGroup(group);
    }

    /// <summary>Disbands a group and tells its members.</summary>
    public void Disband(MatchGroup group)
    {
        if (!groups.Remove(group)) return;
        StopOpponentSearch(group);
        EndInvitationsToGroup(group);
        group.PushToMembers("game.group.remove_push", new SCGroupRemovePush { Type = group.Type, GroupId = group.Id });
        foreach (var team in group.Teams)
            foreach (var member in team.Members.ToList()) team.RemoveMember(member);
    }

    /// <summary>Sends a new member the details of the group and its teams.</summary>
    private static void PushGroup(MatchGroup group, Player player)
    {
        foreach (var team in group.Teams) player.Push("game.team.info_push", team.CreateTeamMessage());
        player.Push("game.group.push", group.CreateGroupMessage());
    }

    private void EndInvitationsToGroup(MatchGroup group) =>
        Invitations.End(other => other is TeamInvitation invitation && invitation.Team.Group == group, InvitationEnd.Left, group.Owner);

    /// <summary>Adds an invited player to the team. If this isn't possible now, the invitation stays open.</summary>
    private Refusal? AcceptInvitation(TeamInvitation invitation)
    {
        var (team, invitee) = (invitation.Team, invitation.To);
        if (team.IsFull) return Full;
        if (FindTeam(invitee) is not null || invitee is Resident invitedResident
            && !Server.Get<Residents>().IsAvailable(invitedResident, invitation.From))
            return InAnotherTeam;
        Invitations.AcceptInvitation(invitation, other => other.Team.Group == team.Group);
        // Withdraw the new member's own invitations, for example to a duel, because they are busy now.
        Invitations.End(other => other.Scene is not null && other.From == invitee, InvitationEnd.Busy, invitee);
        invitation.NotifyInviter(isAgreed: true);
        var oldMembers = team.Group.Members.ToList();
        team.AddMember(invitee);
        (invitee as Resident)?.Occupation = this;
        foreach (var other in oldMembers) other.Push("game.team.info_push", team.CreateTeamMessage());
        PushGroup(team.Group, invitee);
        return null;
    }

    /// <summary>Disbands a group, and tells the other members that its owner has done so.</summary>
    private void DisbandWithNotice(MatchGroup group)
    {
        foreach (var other in group.Members.Where(member => member != group.Owner))
            Notices.ShowToast(other, $"{group.Owner.Name}解散了队伍");
        Disband(group);
    }

    private void RemoveFromTeam(GroupTeam team, Player player)
    {
        var group = team.Group;
        if (group.Owner == player)
        {
            DisbandWithNotice(group);
            return;
        }
        StopOpponentSearch(group);
        team.RemoveMember(player);
        foreach (var other in group.Members) Notices.ShowToast(other, $"{player.Name}离开了队伍");
        group.PushToMembers("game.team.info_push", team.CreateTeamMessage());
    }
}
