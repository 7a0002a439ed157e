/*
 * Builds the messages for what players do to and with each other, and sends each over its route.
 * Movement, emojis and grabbing use Notify, which takes no callback, while the rest use Ask, which
 * passes the server's reply to succ and accepts an err callback where the caller needs one. Some
 * methods also change local data: chat shows the player's own comment at once, and the friend
 * requests update SocialSessionDataManager from the reply.
 */
using DefProto;

namespace GameServer;

/// <summary>The requests that the client sends when the player moves, chats or interacts with others.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Position, rotation and both speeds travel together in one Transform, so a caller must pass
    /// current values for all of them.
    /// </summary>
    public void SyncSelfPlayer(Vector3 _position, float _rotation, float speed, float verticalSpeed, long aiPlayerID) =>
        Notify("room.player.update", new CSPlayerUpdate
        {
            Transform = new PlayerTransform
            {
                Position = _position,
                Rotation = _rotation,
                Speed = speed,
                SpeedV = verticalSpeed,
            },
            AiPlayerId = aiPlayerID,
        });

    /// <summary>
    /// This shares its route and message type with SyncSelfPlayer, but sets only State. Transform
    /// stays unset, so an emoji carries no position.
    /// </summary>
    public void SendEmoji(int emojiID) => Notify("room.player.update", new CSPlayerUpdate { State = new PlayerState { Emoji = emojiID } });

    /// <summary>
    /// The reply is ignored, because no callback is given.
    /// </summary>
    public void PlayerAction(long targetUID, int actionTypeID) =>
        Ask<SCScenePlayerAction>("room.player.action", new CSScenePlayerAction { TargetUid = targetUID, TypeId = actionTypeID }, null);

    public void SendPlayerGift(long targetUID, int itemType, int amount) =>
        Ask<SCScenePlayerGift>(
            "room.player.gift", new CSScenePlayerGift { TargetUid = targetUID, TypeId = itemType, Amount = amount }, null);

    /// <summary>
    /// Bans and their removal are the same request, and differ only in Operate: true for isBan
    /// sends Add, false sends Remove.
    /// </summary>
    public void BanPlayer(long uid, bool isBan, string reason, Action? succ = null) =>
        Ask<SCBlockUser>("game.user.block", new CSBlockUser
        {
            Operate = isBan ? CSBlockUser.Types.Operate.Add : CSBlockUser.Types.Operate.Remove,
            Type = 1,
            PlayerUid = uid,
            Reason = reason,
        }, _ => succ?.Invoke());

    public void GrabPlayer(long targetUid) => Notify("room.player.catch", new CSScenePlayerCatch { TargetPlayerId = targetUid });

    /// <summary>Sends a chat message. Players see their own floating comments without waiting for the server.</summary>
    public void SendCSSceneChat(
        string info, CSSceneChat.Types.Type type, Action<SCSceneChat>? succ = null, Action<string, string>? err = null)
    {
        // Only normal messages float, and only once the player's own character exists. The comment
        // is added before the request is sent, so it stays visible even if the server refuses the
        // message.
        if (type == CSSceneChat.Types.Type.Normal && GameManager.Instance.selfPlayer is { } self)
            BarrageDataManager.Instance.AddBarrageInfo([BarrageData.Create(self.playerData, info)]);
        Ask("room.chat.text", new CSSceneChat { Text = info, Type = type }, succ, err);
    }

    /// <summary>Lists everybody whom the park's owner can ban, including guests who have just left.</summary>
    public void FetchGuests(Action<SCHouseGuestList> succ) => Ask("park.guest.list", new CSHouseGuestList(), succ);

    public void CSUserSceneInvite(
        long inviterUid, long inviteeUid, DefProto.Scene scene, string inviteeAccount,
        Action<SCUserSceneInvite>? succ = null, Action<string, string>? err = null) =>
        Ask("room.user.sceneinvite", new DefProto.CSUserSceneInvite
        {
            InviterUid = inviterUid,
            InviteeUid = inviteeUid,
            Scene = scene,
            InviteeAccount = inviteeAccount,
        }, succ, err);

    /// <summary>
    /// The current player is always the inviter here. The invited player is named by uid alone, so
    /// the account is left empty.
    /// </summary>
    public void InviteUserScene(
        long uid, long scene_uid, string sceneType, Action<SCUserSceneInvite>? succ = null, Action<string, string>? err = null) =>
        CSUserSceneInvite(DataManager.Instance.uid, uid, new DefProto.Scene { Id = scene_uid, SceneType = sceneType }, "", succ, err);

    public void OnCSCheckOnlineReq(long playerId, Action<SCCheckOnline>? succ, Action<string, string>? err = null) =>
        Ask("game.user.isonline", new CSCheckOnline { PlayerUid = playerId }, succ, err);

    /// <summary>
    /// A null list is sent as an empty one, because a repeated Protobuf field doesn't accept null.
    /// </summary>
    public void OnCSSocialFriendList(IEnumerable<string>? accountList, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCSocialFriendList>("game.social.friendList", new CSSocialFriendList { Accounts = { accountList ?? [] } }, reply =>
        {
            // The callback runs before the new list is stored, so it must not expect to find the
            // new friends in SocialSessionDataManager.
            succ?.Invoke();
            SocialSessionDataManager.Instance.SetSocialFriendListData(reply.FriendsList);
        }, err);

    public void OnCSSocialFriendNotes(string account, string notes, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCSocialFriendNotes>("game.social.friendNotes", new CSSocialFriendNotes { Account = account, Notes = notes }, reply =>
        {
            succ?.Invoke();
            // The account and notes come from the reply, not from the arguments, so the local list
            // holds what the server has confirmed. If the request fails, the old notes remain.
            SocialSessionDataManager.Instance.UpdateSocialFriendListData(reply.Account, reply.Notes);
        }, err);
}
