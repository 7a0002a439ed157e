namespace Client;

/// <summary>The way to the player's friends, and the mark that one of them has written.</summary>
public sealed partial class MainUI
{
    public SceneObject m_ChatRedObj;

    public void OnClickSocialize() => UISocialize.Open();

    private void StartMessages()
    {
        EventDispatcher.Instance.AddListener(EventType.IMChatRedUpdate, SetChatRedState);
        ImManager.Instance.FetchSessions();
        SetChatRedState();
    }

    private void SetChatRedState() => m_ChatRedObj.IsActive = SocialSessionDataManager.Instance.GetAllChatRedNum();
}
