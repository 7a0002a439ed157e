namespace Client;

/// <summary>The way to the player's letters where there is no main screen, with the mark that somebody has written.</summary>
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
