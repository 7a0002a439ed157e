using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>The chat in the corner of the main screen. It can be folded up, and remembers that.</summary>
public sealed class MainWorldChatMin : Component
{
    private const string StateKey = "WorldChatState";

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

    private static bool IsCollapsed => ClientSettings.Preferences.Get(StateKey, 0) == 1;

    public void SetShowWorldChatObj()
    {
        ClientSettings.Preferences.Set(StateKey, ClientSettings.Preferences.Get(StateKey, 0) == 0 ? 1 : 0);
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
        var mayOpen = World.Input.Focus is null && !fullChat.HasJustChanged && UIRoot.Front is null;
        if (!mayOpen || !World.Input.WasPressed(Key.Enter)) return;
        newsMark.IsActive = m_ShowTip = false;
        fullChat.Open();
    }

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
        messageArea.IsActive = expandedMark.IsActive = !IsCollapsed;
        collapsedMark.IsActive = IsCollapsed;
        newsMark.IsActive = m_ShowTip;
    }

    private void ShowNews()
    {
        // What comes while the whole chat is open is read there. Comments over the stage come with the same news and say nothing here.
        var chat = WorldChatDataManager.Instance;
        var last = chat.GetWorldChatData(ChatType.Scene, chat.GetWorldChatCount(ChatType.Scene) - 1);
        if (!IsCollapsed || fullChat.Object.IsActive || last is null || last.Timestamp < arrivedAt) return;
        newsSwing.Enabled = m_ShowTip;
        newsMark.IsActive = m_ShowTip = true;
    }
}
