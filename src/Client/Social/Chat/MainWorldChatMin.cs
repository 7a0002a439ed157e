using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>The small chat in the corner of the main screen. Players can collapse it, and the game remembers their choice.</summary>
public sealed class MainWorldChatMin : Component
{
    private const string StateKey = "WorldChatState";
    private const double RideOpenTime = 60;
    private const float FoldHeight = 6;

    /// <summary>How long a message from a friend or companion keeps the chat open on a ride or in a race, in seconds.</summary>
    private const double ReadingTime = 12;

    public SceneObject messageArea;
    public SceneObject expandedMark;
    public SceneObject collapsedMark;
    public SceneObject newsMark;

    /// <summary>Shakes the mark for new messages if the player has missed more than one.</summary>
    public Animator newsSwing;
    public MainWorldChat fullChat;

    /// <summary>Whether new messages have arrived while the chat was collapsed.</summary>
    private bool m_ShowTip;

    /// <summary>When the player entered the scene, in milliseconds of server time. Older messages don't count as new.</summary>
    private long arrivedAt;

    /// <summary>When the chat collapses again on a ride or in a race, in seconds of game time.</summary>
    private double openUntil;

    private bool AreMessagesHidden => IsCollapsed || IsInTheWay && World.Time.Now > openUntil;

    private static bool IsInTheWay =>
        ParkDataManager.Instance.IsOnRide || SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkourScene;

    private static bool IsCollapsed => ClientSettings.Preferences.Get(StateKey, 0) == 1;

    public void SetShowWorldChatObj()
    {
        if (AreMessagesHidden && !IsCollapsed) openUntil = World.Time.Now + RideOpenTime;
        else ClientSettings.Preferences.Set(StateKey, IsCollapsed ? 0 : 1);
        m_ShowTip = false;
        SetShowItemState();
    }

    public void OnClick()
    {
        UIManager.Instance.ShowSubPopWindow(UIDef.UIWorldChat);
        messageArea.IsActive = false;
    }

    protected override void OnStart()
    {
        SetShowItemState();
        SetSceneChatState();
        EventDispatcher.Instance.AddListener(EventType.WorldChatPanelClose, OnChatWindowClosed);
        EventDispatcher.Instance.AddListener(EventType.WorldChatAddMessage, OnMessageAdded);
        EventDispatcher.Instance.AddListener(EventType.FeatureStateChange, SetSceneChatState);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
    }

    /// <summary>Opens the large chat when the player presses Enter.</summary>
    protected override void OnFrame()
    {
        if (collapsedMark.IsActive != AreMessagesHidden) SetShowItemState();
        var mayOpen = World.Input.Focus is null && !fullChat.WasJustToggled && UIRoot.Front is null;
        if (!mayOpen || !World.Input.WasPressed(Key.Enter)) return;
        newsMark.IsActive = m_ShowTip = false;
        fullChat.Open();
    }

    /// <summary>Returns whether someone is the player's friend, or shares a ride with them.</summary>
    private static bool IsFriendOrCompanion(long uid) => SocialSessionDataManager.Instance.IsFriend(uid)
        || GameManager.Instance.GetPlayer(uid) is OtherPlayer { Carrier: { } ride } && ride == GameManager.Instance.selfPlayer?.Carrier;

    private void OnEnterScene(SceneType previousScene)
    {
        WorldChatDataManager.Instance.ClearAllList();
        arrivedAt = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        ResetAllShowItem(true);
        SetSceneChatState();
    }

    private void ResetAllShowItem(bool isLoadNewScene)
    {
        if (isLoadNewScene) m_ShowTip = false;
        newsMark.IsActive = m_ShowTip;
        // Update the chat lists, because the messages of the previous scene are gone.
        EventDispatcher.Instance.DispatchEvent(EventType.WorldChatAddMessage);
    }

    private void OnChatWindowClosed()
    {
        if (SceneMan.Instance.GetCurrentSceneType() is not (SceneType.PetHomeScene or SceneType.EliminateScene)) SetShowItemState();
    }

    /// <summary>Shows the chat, unless it is switched off for this scene or this player.</summary>
    private void SetSceneChatState()
    {
        if (DataManager.Instance.GroupFeature is not { } feature) return;
        var scene = SceneMan.Instance.GetCurrentSceneType();
        var hasChat = feature.SceneChat != 0
            && scene is not (SceneType.PetHomeScene or SceneType.EliminateScene)
            && (scene != SceneType.ParkourScene || !ParkourDataManager.Instance.IsFennikLogin());
        if (!hasChat) fullChat.Object.IsActive = false;
        Object.IsActive = hasChat && !fullChat.Object.IsActive;
    }

    private void SetShowItemState()
    {
        messageArea.IsActive = expandedMark.IsActive = !AreMessagesHidden;
        collapsedMark.IsActive = AreMessagesHidden;
        // When the messages are hidden, move the button down to where they were.
        collapsedMark.Parent!.Get<UIRect>()!.Offset = new Vector2(0, AreMessagesHidden ? -messageArea.Get<UIRect>()!.Size.Y : FoldHeight);
        newsMark.IsActive = m_ShowTip;
    }

    private void OnMessageAdded()
    {
        var chat = WorldChatDataManager.Instance;
        var newest = chat.GetWorldChatData(ChatType.Scene, chat.GetWorldChatCount(ChatType.Scene) - 1);
        if (newest is null || newest.Timestamp < arrivedAt) return;
        if (IsFriendOrCompanion(newest.Uid)) openUntil = Math.Max(openUntil, World.Time.Now + ReadingTime);
        // Mark new messages only if the player has collapsed the chat and can't see them.
        if (!IsCollapsed || fullChat.Object.IsActive) return;
        newsSwing.Enabled = m_ShowTip;
        newsMark.IsActive = m_ShowTip = true;
    }
}
