using DefProto;

namespace Server;

/// <summary>Who is with whom, and what players do to each other: grab, block, look for and call.</summary>
public sealed class PlayerInteractions(ParkServer server) : Feature(server)
{
    private const int MostBlocked = 500;

    /// <summary>An arm's length, and how far people walk until everybody has seen it.</summary>
    private const float Reach = 4;

    /// <summary>The clients' own pause between two grabs, a little less for what the way here takes.</summary>
    private static readonly TimeSpan GrabTime = TimeSpan.FromSeconds(0.8);

    /// <summary>Two may come together over a line that stutters.</summary>
    private readonly RateLimit<long> grabs = new(server.Clock, GrabTime, atOnce: 2);

    /// <summary>Whoever is grabbed walks slowly for a moment. Those out of reach only see it.</summary>
    [Route("room.player.catch")]
    public void Grab(Player player, Scene scene, CSScenePlayerCatch request)
    {
        if (!grabs.TryTake(player.Uid)) return;
        var target = scene.Find(request.TargetPlayerId) is { } other && Vector3.Distance(player.Position, other.Position) < Reach
            ? other
            : null;
        var isFelt = target is not null && !BlockedWith(player).Contains(target.Uid);
        scene.Push(
            "room.player.catch_push", new SCScenePlayerCatch { SrcPlayerId = player.Uid, TargetPlayerId = isFelt ? target!.Uid : 0 });
        Server.Get<GhostChase>().Catch(player, target);
    }

    [Route("game.user.isonline")]
    public SCCheckOnline IsOnline(Player player, CSCheckOnline request) =>
        new() { IsOnline = FindPlayerOrResident(request.PlayerUid) is not null };

    [Route("game.user.block", RequiresDisk = true)]
    public SCBlockUser Block(Player player, CSBlockUser request)
    {
        if (request.Operate != CSBlockUser.Types.Operate.Remove && !MayBlock(player, request.PlayerUid)) return new SCBlockUser();
        Change(player.Uid, list => list.BanList, request.PlayerUid, request.Operate);
        Change(request.PlayerUid, list => list.ByOtherBanList, player.Uid, request.Operate);
        player.Push("game.user.block_push", Lists(player.Uid));
        var other = Server.Find(request.PlayerUid);
        other?.Push("game.user.block_push", Lists(request.PlayerUid));
        foreach (var one in new[] { player, other })
            if (one is not null) Server.Get<VoiceRooms>().Learn(one);
        if (request.Operate != CSBlockUser.Types.Operate.Remove && FindPlayerOrResident(request.PlayerUid) is { } blocked)
            Server.Get<VoiceChannels>().Part(player, blocked);
        Server.Get<Admission>().Judge(player, request.PlayerUid, request.Operate != CSBlockUser.Types.Operate.Remove);
        return new SCBlockUser();
    }

    [Route("room.user.sceneinvite")]
    public Answer<SCUserSceneInvite> Invite(Player player, CSUserSceneInvite request)
    {
        var person = Server.Get<Friends>().Find(request.InviteeAccount);
        var guest = FindPlayerOrResident(person?.Uid ?? request.InviteeUid);
        var invite = new SCUserSceneInvite
        {
            InviterUid = player.Uid,
            InviterName = player.Name,
            InviteeUid = guest?.Uid ?? request.InviteeUid,
            InviteeAccount = request.InviteeAccount,
            Scene = new DefProto.Scene { Id = player.Scene?.Uid ?? 0, SceneType = request.Scene?.SceneType ?? player.Scene?.Type ?? "" },
            IsOnline = guest is not null && !BlockedWith(player).Contains(guest.Uid),
        };
        return guest is not null && Call(player, guest, invite) is { } refusal && refusal != Invitations.Blocked ? refusal : invite;
    }

    /// <summary>Nobody need come any more to where a friend was.</summary>
    public override void OnLeaving(Scene scene, Player player) =>
        Server.Get<Invitations>().End(invitation => invitation is SceneInvitation && invitation.From == player, InvitationEnd.Left, player);

    public override void Describe(Player player, SCLogin login) => login.Blacklist.Add(Lists(player.Uid).Blacklist);

    /// <summary>A player who is logged in, or a resident.</summary>
    public Player? FindPlayerOrResident(long uid) => Server.Find(uid) ?? Server.Get<Residents>().Find(uid);

    /// <summary>
    /// Who is with somebody, the closest company first: who shares what they do, who has come along, and who talks with them. Whoever only
    /// stands near is not.
    /// </summary>
    internal IReadOnlyList<Player> CompanionsOf(Player player)
    {
        var promised = player is Resident resident
            ? new[] { resident.PromisedPlayer }.OfType<Player>()
            : Server.Get<Residents>().All.Where(other => other.PromisedPlayer == player);
        var talking = Server.Get<VoiceChannels>().MembersWith(player).Where(other => other != player);
        return [.. SharingActivityWith(player).Concat(promised).Concat(talking).Distinct()];
    }

    /// <summary>Who shares somebody's ride, their table or their game.</summary>
    public IReadOnlyList<Player> SharingActivityWith(Player player)
    {
        var all = new HashSet<Player>();
        if (player.Scene is { } scene)
        {
            var riders = Server.Get<Facilities>().FindRide(scene, player)?.GetRidersBeside(scene, player) ?? [];
            all.UnionWith(riders.Select(scene.Find).OfType<Player>());
            if (!scene.IsPublic) all.UnionWith(scene.Players);
        }
        Server.NotifyFeatures(feature => all.UnionWith(feature.MatesOf(player)));
        all.UnionWith(Server.Get<Lobbies>().FindSeated(player)?.Members ?? []);
        all.UnionWith(Server.Get<Groups>().FindTeam(player)?.Members ?? []);
        all.Remove(player);
        return [.. all];
    }

    /// <summary>Those whom a player has blocked, and who have blocked the player: neither hears the other.</summary>
    internal HashSet<long> BlockedWith(Player player) => BlockedWith(player.Uid);

    internal HashSet<long> BlockedWith(long uid) =>
        Server.Accounts.Load<BlackList>(uid, "blocked") is { } lists ? [.. lists.BanList, .. lists.ByOtherBanList] : [];

    /// <summary>Calls somebody to where a friend is. They are asked when they are free; who plays elsewhere reads of it at once.</summary>
    /// <returns>Why nobody calls them; none when they are called.</returns>
    internal Refusal? Call(Player player, Player guest, SCUserSceneInvite invite)
    {
        if (Server.Get<Invitations>().Ask(new SceneInvitation(player, guest), SceneInvitation.LongestAbsence) is { } refusal)
            return refusal;
        guest.Push("room.user.scene_invite_push", invite);
        if (guest.Scene is not { IsPublic: true }) Notices.ShowToast(guest, $"{invite.InviterName}邀请你一起玩，回到乐园就能找到TA");
        return null;
    }

    /// <summary>Those of them whom somebody has blocked.</summary>
    internal ICollection<long> BlockedBy(long uid) => Server.Accounts.Load<BlackList>(uid, "blocked")?.BanList ?? [];

    private bool MayBlock(Player player, long uid) =>
        (FindPlayerOrResident(uid) is not null || Server.Get<Friends>().Find(uid) is not null)
        && BlockedBy(player.Uid).Count < MostBlocked;

    private SCBlockUser Lists(long uid) =>
        new()
        {
            Blacklist = { Server.Accounts.Load<BlackList>(uid, "blocked") ?? new BlackList { Type = (int)BlackList.Types.Type.Voice } }
        };

    private void Change(long uid, Func<BlackList, ICollection<long>> list, long other, CSBlockUser.Types.Operate operate)
    {
        var lists = Server.Accounts.Load<BlackList>(uid, "blocked") ?? new BlackList();
        lists.Type = (int)BlackList.Types.Type.Voice;
        var uids = list(lists);
        if (operate == CSBlockUser.Types.Operate.Remove) uids.Remove(other);
        else if (!uids.Contains(other)) uids.Add(other);
        Server.Accounts.Save(uid, "blocked", lists);
    }
}
