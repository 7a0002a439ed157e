namespace Client;

/// <summary>The chat in the corner of the main screen. It can be folded up, and remembers that.</summary>
public sealed class MainWorldChatMin : Component
{
    private const string StateKey = "WorldChatState";

    public SceneObject messageArea;
    public SceneObject expandedMark;
    public SceneObject collapsedMark;
    public SceneObject newsMark;

    private bool m_ShowMessage;

    public void SetShowWorldChatObj()
    {
        ClientSettings.Preferences.Set(StateKey, ClientSettings.Preferences.Get(StateKey, 0) == 0 ? 1 : 0);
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
        EventDispatcher.Instance.AddListener(EventType.WorldChatPanelClose, SetShowItemState);
        EventDispatcher.Instance.AddListener(EventType.WorldChatAddMessage, ShowNews);
    }

    protected override void OnDestroy()
    {
        if (EventDispatcher.CheckNull()) return;
        EventDispatcher.Instance.RemoveListener(EventType.WorldChatPanelClose, SetShowItemState);
        EventDispatcher.Instance.RemoveListener(EventType.WorldChatAddMessage, ShowNews);
    }

    private void SetShowItemState()
    {
        m_ShowMessage = ClientSettings.Preferences.Get(StateKey, 0) == 1;
        messageArea.IsActive = expandedMark.IsActive = !m_ShowMessage;
        collapsedMark.IsActive = m_ShowMessage;
        newsMark.IsActive = false;
    }

    private void ShowNews() => newsMark.IsActive = m_ShowMessage;
}
