using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>The chat in the corner of the main screen. It can be folded up, and remembers that.</summary>
public sealed class MainWorldChatMin : Component
{
    private const string StateKey = "WorldChatState";
    private const double RideTime = 60;
    private const float FoldHeight = 6;

    /// <summary>Enough to read what a friend has written.</summary>
    private const double ReadingTime = 12;

    public SceneObject messageArea;
    public SceneObject expandedMark;
    public SceneObject collapsedMark;
    public SceneObject newsMark;

    /// <summary>Swings the mark when there is more and more to read.</summary>
    public Animator newsSwing;
    public MainWorldChat fullChat;

    /// <summary>Somebody has spoken since the player came here, while the chat was folded up.</summary>
    private bool m_ShowTip;

    /// <summary>By the server's clock, in milliseconds. What was said before comes again.</summary>
    private long arrivedAt;

    /// <summary>On a ride, and in a race, it folds up by itself until then.</summary>
    private double openUntil;

    private bool IsFolded => IsCollapsed || IsInTheWay && World.Time.Now > openUntil;

    private static bool IsInTheWay =>
        ParkDataManager.Instance.IsOnRide || SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkourScene;

    private static bool IsCollapsed => ClientSettings.Preferences.Get(StateKey, 0) == 1;

    public void SetShowWorldChatObj()
    {
        if (IsFolded && !IsCollapsed) openUntil = World.Time.Now + RideTime;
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
        EventDispatcher.Instance.AddListener(EventType.WorldChatPanelClose, OnPanelClose);
        EventDispatcher.Instance.AddListener(EventType.WorldChatAddMessage, ShowNews);
        EventDispatcher.Instance.AddListener(EventType.FeatureStateChange, SetSceneChatState);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
    }

    /// <summary>On a keyboard, Enter is the way to talk.</summary>
    protected override void OnFrame()
    {
        if (collapsedMark.IsActive != IsFolded) SetShowItemState();
        var mayOpen = World.Input.Focus is null && !fullChat.HasJustChanged && UIRoot.Front is null;
        if (!mayOpen || !World.Input.WasPressed(Key.Enter)) return;
        newsMark.IsActive = m_ShowTip = false;
        fullChat.Open();
    }

    /// <summary>Somebody whom the player knows, or who rides along.</summary>
    private static bool IsFriend(long uid) => SocialSessionDataManager.Instance.IsFriend(uid)
        || GameManager.Instance.GetPlayer(uid) is OtherPlayer { Carrier: { } ride } && ride == GameManager.Instance.selfPlayer?.Carrier;

    private void OnEnterScene(SceneType before)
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
        // Whoever has the whole chat open sees it begin anew as well.
        EventDispatcher.Instance.DispatchEvent(EventType.WorldChatAddMessage);
    }

    private void OnPanelClose()
    {
        if (SceneMan.Instance.GetCurrentSceneType() is not (SceneType.PetHomeScene or SceneType.EliminateScene)) SetShowItemState();
    }

    /// <summary>Some scenes have no chat, and some players neither.</summary>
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
        messageArea.IsActive = expandedMark.IsActive = !IsFolded;
        collapsedMark.IsActive = IsFolded;
        // Without the lines it would hang in the view.
        collapsedMark.Parent!.Get<UIRect>()!.Offset = new Vector2(0, IsFolded ? -messageArea.Get<UIRect>()!.Size.Y : FoldHeight);
        newsMark.IsActive = m_ShowTip;
    }

    private void ShowNews()
    {
        var chat = WorldChatDataManager.Instance;
        var newest = chat.GetWorldChatData(ChatType.Scene, chat.GetWorldChatCount(ChatType.Scene) - 1);
        if (newest is null || newest.Timestamp < arrivedAt) return;
        if (IsFriend(newest.Uid)) openUntil = Math.Max(openUntil, World.Time.Now + ReadingTime);
        // What comes while the whole chat is open is read there. Comments over the stage come with the same news and say nothing here.
        if (!IsCollapsed || fullChat.Object.IsActive) return;
        newsSwing.Enabled = m_ShowTip;
        newsMark.IsActive = m_ShowTip = true;
    }
}
