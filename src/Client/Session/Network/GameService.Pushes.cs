/*
 * Receives the messages that the server sends unasked and hands them to listeners, managers or the
 * event dispatcher. GameService.ClientOnRoute binds the methods marked with Push to their routes
 * once for each GameLink, and MessagePump then has the messages delivered during physics steps.
 * Where a callback is nullable, its message is dropped while nobody has subscribed. Subscriptions
 * belong to this object rather than to the connection, so they outlast TearDown, which clears
 * OnDisconnectedHandler but none of the callbacks here.
 */
using DefProto;

namespace GameServer;

/// <summary>Handles the server's messages about the scene and the player.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// Several listeners can share these three through the add and remove methods. The public
    /// properties are different: a plain assignment to one of them replaces whatever was there
    /// before.
    /// </summary>
    private Action<List<DefProto.Player>>? playerJoinEvent;
    private Action<List<PlayerData>>? playerExitEvent;
    private Action<SCSceneUpdate>? sceneUpdateEvent;

    /// <summary>Shows a text message from the server to the player.</summary>
    public Action<SCGameMsgPush> OnMSGPushEvent { get; set; } = OnMsgPush;

    public Action<SCFeatureState>? OnFeatureStatePushEvent { get; set; }

    public Action<SCPlayerUpdate>? PlayerUpateEvent { get; set; }

    public Action<SCBlockUser>? OnPushBlackListEvent { get; set; }

    public Action<SCUpdateHostedPlayer>? HostUpdateEvent { get; set; }

    public Action<SCScenePlayerCatch>? PlayerCatchEvent { get; set; }

    public void AddListrenPlayerJoin(Action<List<DefProto.Player>> listener) => playerJoinEvent += listener;

    /// <summary>
    /// Removal looks for a delegate with the same method and target, so pass the one that was
    /// added. A lambda written anew for this call wouldn't match, and the old one would stay
    /// subscribed.
    /// </summary>
    public void RemoveListrenPlayerJoin(Action<List<DefProto.Player>> listener) => playerJoinEvent -= listener;

    public void AddListrenPlayerExit(Action<List<PlayerData>> listener) => playerExitEvent += listener;

    public void RemoveListrenPlayerExit(Action<List<PlayerData>> listener) => playerExitEvent -= listener;

    public void AddListrenSceneUpdate(Action<SCSceneUpdate> listener) => sceneUpdateEvent += listener;

    public void RemoveListrenSceneUpdate(Action<SCSceneUpdate> listener) => sceneUpdateEvent -= listener;

    private static void OnMsgPush(SCGameMsgPush push)
    {
        switch (push.Type)
        {
            // Must come before the unguarded case for the same type. AskWhenFree needs a
            // GameManager, so without one the box opens at once.
            case SCGameMsgPush.Types.Type.DialogWithOk when GameManager.CheckNull(): UIPushMsgBox.ShowMessage(push.Content); break;
            case SCGameMsgPush.Types.Type.DialogWithOk:
                GameManager.Instance.AskWhenFree(push, () => UIPushMsgBox.ShowMessage(push.Content), isNews: true);
                break;
            case SCGameMsgPush.Types.Type.Toast: Util.ShowFlyText(push.Content, 2); break;
            case SCGameMsgPush.Types.Type.Banner: ToastTextQueue.ToastText(push.Content, 3, ToastTextQueue.TYPE.TEXT); break;
        }
    }

    [Push("game.msg.push")]
    private void OnMSGPush(SCGameMsgPush push)
    {
        // Recorded here rather than in OnMsgPush, so that it also works when OnMSGPushEvent has
        // been replaced. FarewellMessage offers the text for less than 3 seconds: a message from
        // second 100 still explains a connection lost at 102.5, but not one lost at 103.
        lastMessage = (push.Content, World.Current.Time.RealNow);
        OnMSGPushEvent(push);
    }

    [Push("room.player.update")]
    private void OnPlayerUpdate(SCPlayerUpdate push) => PlayerUpateEvent?.Invoke(push);

    /// <summary>
    /// The list is new, but all listeners get the same one, so a listener that changes it affects
    /// those called after it.
    /// </summary>
    [Push("room.player.join")]
    private void OnSCPlayerJoin(SCPlayerJoin push) => playerJoinEvent?.Invoke([.. push.Players]);

    /// <summary>
    /// Only uid is filled in, so listeners can't rely on the name or other data of these players.
    /// </summary>
    [Push("room.player.exit")]
    private void OnSCPlayerExit(SCPlayerExit push) =>
        playerExitEvent?.Invoke([.. push.Players.Select(player => new PlayerData { uid = player.Uid })]);

    [Push("room.scene.update")]
    private void OnSCSceneUpdate(SCSceneUpdate push)
    {
        // Listeners get the complete update before its server messages are dispatched one by one.
        // An update without a frame counts as having no events.
        sceneUpdateEvent?.Invoke(push);
        foreach (var happening in push.Frame?.Events ?? [])
            if (happening.TypeId == Event.Types.EventType.ServerMessage)
                EventDispatcher.Instance.DispatchEvent(EventType.ServerMessage, happening.ServerMessageParam);
    }

    [Push("room.host.update")]
    private void OnHostUpdate(SCUpdateHostedPlayer push) => HostUpdateEvent?.Invoke(push);

    [Push("room.player.catch_push")]
    private void OnPlayerCatch(SCScenePlayerCatch push) => PlayerCatchEvent?.Invoke(push);

    [Push("room.user.scene_invite_push")]
    private void OnInviteScenePush(SCUserSceneInvite push) => NetMessageSystem.Instance.OnInviteScenePush(push);

    [Push("game.user.block_push")]
    private void OnPushBlackList(SCBlockUser push) => OnPushBlackListEvent?.Invoke(push);

    [Push("login.couple.login")]
    private void SCCoupleLogin(SCCoupleLogin push) => DataManager.Instance.SetCPInfo(push);

    [Push("user.couple.dismiss_push")]
    private void OnCoupleDismissPush(SCCoupleDismissPush push) => DataManager.Instance.DismissCouple(push);

    [Push("login.feature.push")]
    private void OnFeatureStatePush(SCFeatureState push)
    {
        // Runs before the loop, so a listener that reads GroupFeature from DataManager still finds
        // the previous values.
        OnFeatureStatePushEvent?.Invoke(push);
        foreach (var (key, value) in push.Features)
        {
            switch ((SCFeatureState.Types.Type)key)
            {
                case SCFeatureState.Types.Type.BilliardsMatching:
                    // Without a GroupFeature the value isn't kept, but the event is dispatched all
                    // the same.
                    if (DataManager.Instance.GroupFeature is { } billiards) billiards.BilliardsMatching = (int)value;
                    EventDispatcher.Instance.DispatchEvent(EventType.BilliardMatchModeSwitchChange);
                    break;
                case SCFeatureState.Types.Type.MatchThreeMatching:
                    if (DataManager.Instance.GroupFeature is { } matchThree) matchThree.MatchThreeMatching = (int)value;
                    EventDispatcher.Instance.DispatchEvent(EventType.MatchThreeModeSwitchChange);
                    break;
            }
        }
    }

    [Push("room.chat.update")]
    private void OnSceneChatUpdate(SCSceneChatUpdate push)
    {
        var comments = new List<BarrageData>();
        foreach (var message in push.Msg)
        {
            // The player's own comment is already on the screen.
            if (message.Uid == DataManager.Instance.uid) continue;
            // A sender whom GameManager doesn't know still gets a comment, built from the uid and
            // name in the message itself. With three messages, one of them the player's own and
            // one from an unknown sender, two comments are added and one error is logged.
            var sender = GameManager.Instance.GetPlayer(message.Uid)?.playerData;
            if (sender is null) LogUtil.LogError("GameService OnSceneChatUpdate otherPlayer is null...");
            comments.Add(BarrageData.Create(sender ?? new PlayerData { uid = message.Uid, nick_name = message.NickName }, message.Text));
        }
        if (comments.Count > 0) BarrageDataManager.Instance.AddBarrageInfo(comments);
        // The chat histories get their lists from the server unfiltered, so the check for the
        // player's own uid above affects only the comments on the screen.
        WorldChatDataManager.Instance.AddWorldChatData(CSSceneChat.Types.Type.Scene, push.SceneMsg);
        WorldChatDataManager.Instance.AddWorldChatData(CSSceneChat.Types.Type.World, push.WorldMsg);
    }
}
