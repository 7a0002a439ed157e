namespace Client;

/// <summary>
/// The button for private messages on screens outside the park, such as lobbies. A mark shows that there are unread messages.
/// </summary>
public sealed class LetterButton : Component
{
    public SceneObject unread;

    public void OnClickLetters() => UISocialize.Open();

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.IMChatRedUpdate, Show);
        ImManager.Instance.FetchSessions();
        Show();
    }

    private void Show() => unread.IsActive = SocialSessionDataManager.Instance.GetAllChatRedNum();
}
