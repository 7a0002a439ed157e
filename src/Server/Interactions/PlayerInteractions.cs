using DefProto;

namespace Server;

/// <summary>Lets players grab, block and invite each other, and finds each player's companions.</summary>
public sealed class PlayerInteractions(ParkServer server) : Feature(server)
{
    internal const int MaxBlocked = 500;

    /// <summary>
    /// Maximum number of absent players in the list of those who have blocked a player. Otherwise, guests could make it longer every
    /// evening. Players who come back are added again.
    /// </summary>
    private const int MaxAbsentBlockers = 100;

    /// <summary>
    /// Maximum distance at which a player can grab another, in units. It's generous, because clients see other players' movements with a
    /// delay.
    /// </summary>
    private const float Reach = 4;

    /// <summary>Minimum time between two grabs. It's a little shorter than in the client, to allow for network delays.</summary>
    private static readonly TimeSpan GrabPause = TimeSpan.FromSeconds(0.8);

    private static readonly Refusal ChangedOften = new("OBE-315", "the player has been blocked and unblocked often");

    /// <summary>
    /// Limits how often a player can block and unblock the same person. Each time, that person receives a list, which could delay
    /// everything else that is sent to them.
    /// </summary>
    private readonly RateLimit<(long Uid, long OtherUid)> blockLimit = new(server.Clock, TimeSpan.FromSeconds(5), atOnce: 10);

    /// <summary>Allows two grabs at once, because a bad connection may deliver them together.</summary>
    private readonly RateLimit<long> grabLimit = new(server.Clock, GrabPause, atOnce: 2);

    /// <summary>
    /// Limits how often one player is grabbed by strangers, because each grab slows them down for a second. The keys are the players' uids.
    /// </summary>
    private readonly RateLimit<long> strangerGrabLimit = new(server.Clock, TimeSpan.FromSeconds(3), atOnce: 30);

    /// <summary>Lets a player grab someone nearby, who then walks slowly for a moment.</summary>
    [Route("room.player.catch")]
    public void GrabPlayer(Player player, Scene scene, CSScenePlayerCatch request)
    {
        if (!grabLimit.TryUse(player.Uid)) return;
        var target = scene.Find(request.TargetPlayerId) is { } other && Vector3.Distance(player.Position, other.Position) < Reach
            ? other
            : null;
        var isGrabbed = target is not null
            && !FindPlayersBlockedEitherWay(player).Contains(target.Uid)
            && (Server.Get<GhostChase>().IsPlayedBy(player, target)
                || Server.Get<Relationships>().AreFriends(player, target)
                || strangerGrabLimit.TryUse(target.Uid));
        scene.Push(
            "room.player.catch_push", new SCScenePlayerCatch { SrcPlayerId = player.Uid, TargetPlayerId = isGrabbed ? target!.Uid : 0 });
        Server.Get<GhostChase>().CatchPlayer(player, target);
    }

    [Route("game.user.isonline")]
    public SCCheckOnline IsOtherPlayerOnline(Player player, CSCheckOnline request) =>
        new() { IsOnline = FindPlayerOrResident(request.PlayerUid) is not null };

    [Route("game.user.block", RequiresDisk = true)]
    public Answer<SCBlockUser> BlockOrUnblockPlayer(Player player, CSBlockUser request)
    {
        if (!blockLimit.TryUse((player.Uid, request.PlayerUid))) return ChangedOften;
        if (request.Operate != CSBlockUser.Types.Operate.Remove && !CanBlock(player, request.PlayerUid)) return new SCBlockUser();
        ChangeBlockList(player.Uid, list => list.BanList, request.PlayerUid, request.Operate);
        ChangeBlockList(request.PlayerUid, list => list.ByOtherBanList, player.Uid, request.Operate);
        player.Push("game.user.block_push", LoadBlockLists(player.Uid));
        var other = Server.Find(request.PlayerUid);
        other?.Push("game.user.block_push", LoadBlockLists(request.PlayerUid));
        foreach (var one in new[] { player, other })
            if (one is not null) Server.Get<VoiceRooms>().UpdateBlockedPlayers(one);
        if (request.Operate != CSBlockUser.Types.Operate.Remove && FindPlayerOrResident(request.PlayerUid) is { } blocked)
        {
            Server.Get<VoiceChannels>().SeparateAfterBlock(player, blocked);
            Server.Get<Groups>().SeparateAfterBlock(player, blocked);
            Server.Get<Invitations>().EndBetween(player, blocked);
        }
        Server.Get<Admission>().OnBlockChanged(player, request.PlayerUid, request.Operate != CSBlockUser.Types.Operate.Remove);
        return new SCBlockUser();
    }

    [Route("room.user.sceneinvite")]
    public Answer<SCUserSceneInvite> InvitePlayer(Player player, CSUserSceneInvite request)
    {
        var person = Server.Get<Friends>().FindPerson(request.InviteeAccount);
        var invitee = FindPlayerOrResident(person?.Uid ?? request.InviteeUid);
        var sceneType = request.Scene?.SceneType ?? player.Scene?.Type ?? "";
        var invite = new SCUserSceneInvite
        {
            InviterUid = player.Uid,
            InviterName = player.Name,
            InviteeUid = invitee?.Uid ?? request.InviteeUid,
            InviteeAccount = request.InviteeAccount,
            Scene = new DefProto.Scene { Id = player.Scene?.Uid ?? 0, SceneType = sceneType },
            IsOnline = invitee is not null && !FindPlayersBlockedEitherWay(player).Contains(invitee.Uid),
        };
        if (invitee is null) return invite;
        // Other players can't follow to a mini-game, so invite them to its lobby.
        var refusal = sceneType is "park" or "main" or "stage" or DogHomes.SceneType ? InviteToScene(player, invitee, invite)
            : Server.Get<LobbyInvitations>().InviteToLobby(player, invitee.Uid);
        return refusal is not null && refusal != Invitations.Blocked ? refusal : invite;
    }

    /// <summary>Withdraws the invitations that a player has sent from the scene they are leaving.</summary>
    public override void OnLeaving(Scene scene, Player player) =>
        Server.Get<Invitations>().End(invitation => invitation is SceneInvitation && invitation.From == player, InvitationEnd.Left, player);

    public override void OnLogin(Player player)
    {
        foreach (var uid in FindPlayersBlockedBy(player.Uid))
        {
            if (FindPlayersBlockedEitherWay(uid).Contains(player.Uid)) continue;
            ChangeBlockList(uid, list => list.ByOtherBanList, player.Uid, CSBlockUser.Types.Operate.Add);
            Server.Find(uid)?.Push("game.user.block_push", LoadBlockLists(uid));
        }
    }

    public override void AddDetails(Player player, SCLogin login) => login.Blacklist.Add(LoadBlockLists(player.Uid).Blacklist);

    public Player? FindPlayerOrResident(long uid) => Server.Find(uid) ?? Server.Get<Residents>().Find(uid);

    /// <summary>Returns the people who are with a player. Those who share an activity come first.</summary>
    internal IReadOnlyList<Player> FindCompanions(Player player)
    {
        var promised = player is Resident resident
            ? new[] { resident.PromisedPlayer }.OfType<Player>()
            : Server.Get<Residents>().All.Where(other => other.PromisedPlayer == player);
        var talking = Server.Get<VoiceChannels>().GetChannelMembers(player).Where(other => other != player);
        return [.. FindPlayersSharingActivity(player).Concat(promised).Concat(talking).Distinct()];
    }

    /// <summary>Returns everyone who shares a player's ride, lobby or game.</summary>
    public IReadOnlyList<Player> FindPlayersSharingActivity(Player player)
    {
        var all = new HashSet<Player>();
        if (player.Scene is { } scene)
        {
            var riders = Server.Get<Facilities>().FindRide(scene, player)?.FindNearbyRiderUids(scene, player) ?? [];
            all.UnionWith(riders.Select(scene.Find).OfType<Player>());
            if (!scene.IsPublic) all.UnionWith(scene.Players);
        }
        Server.NotifyFeatures(feature => all.UnionWith(feature.GetFellowPlayers(player)));
        all.UnionWith(Server.Get<Lobbies>().FindLobbyBySeat(player)?.Members ?? []);
        all.UnionWith(Server.Get<Groups>().FindTeam(player)?.Members ?? []);
        all.Remove(player);
        return [.. all];
    }

    /// <summary>Returns the uids of everyone whom a player has blocked, or who has blocked the player.</summary>
    internal HashSet<long> FindPlayersBlockedEitherWay(Player player) => FindPlayersBlockedEitherWay(player.Uid);

    internal HashSet<long> FindPlayersBlockedEitherWay(long uid) =>
        Server.Accounts.LoadShared<BlackList>(uid, "blocked") is { } lists ? [.. lists.BanList, .. lists.ByOtherBanList] : [];

    /// <summary>Returns whether two teams can play against each other, because nobody has blocked a player of the other team.</summary>
    internal bool CanBeOpponents(IEnumerable<Player> team, IEnumerable<Player> otherTeam)
    {
        var otherUids = otherTeam.Select(player => player.Uid).ToList();
        return !team.Any(player => FindPlayersBlockedEitherWay(player).Overlaps(otherUids));
    }

    /// <summary>Invites a player to the inviter's scene. Returns why this isn't possible, or null if the invitation was sent.</summary>
    internal Refusal? InviteToScene(Player inviter, Player invitee, SCUserSceneInvite invite)
    {
        if (Server.Get<Invitations>().RequestInvitation(new SceneInvitation(inviter, invitee), SceneInvitation.Lifetime) is { } refusal)
            return refusal;
        invitee.Push("room.user.scene_invite_push", invite);
        if (invitee.Scene is not { IsPublic: true }) Notices.ShowToast(invitee, $"{invite.InviterName}邀请你一起玩，回到乐园就能找到TA");
        return null;
    }

    /// <summary>Returns the uids of everyone whom a player has blocked.</summary>
    internal ICollection<long> FindPlayersBlockedBy(long uid) => Server.Accounts.LoadShared<BlackList>(uid, "blocked")?.BanList ?? [];

    private bool CanBlock(Player player, long otherUid) =>
        (FindPlayerOrResident(otherUid) is not null || Server.Get<Friends>().FindPerson(otherUid) is not null)
        && (FindPlayersBlockedBy(player.Uid).Count < MaxBlocked || Server.Get<ParkOwner>().IsOwner(player));

    private SCBlockUser LoadBlockLists(long uid) =>
        new()
        {
            Blacklist = { Server.Accounts.Load<BlackList>(uid, "blocked") ?? new BlackList { Type = (int)BlackList.Types.Type.Voice } }
        };

    private void ChangeBlockList(
        long playerUid, Func<BlackList, ICollection<long>> selectList, long otherUid, CSBlockUser.Types.Operate operate)
    {
        var lists = Server.Accounts.Load<BlackList>(playerUid, "blocked") ?? new BlackList();
        lists.Type = (int)BlackList.Types.Type.Voice;
        var uids = selectList(lists);
        if (uids.Contains(otherUid) != (operate == CSBlockUser.Types.Operate.Remove)) return;
        if (operate == CSBlockUser.Types.Operate.Remove) uids.Remove(otherUid);
        else uids.Add(otherUid);
        foreach (var uid in lists.ByOtherBanList.Where(uid => Server.Find(uid) is null).SkipLast(MaxAbsentBlockers).ToList())
            lists.ByOtherBanList.Remove(uid);
        Server.Accounts.Save(playerUid, "blocked", lists);
    }
}
