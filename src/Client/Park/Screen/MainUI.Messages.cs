namespace Client;

/// <summary>The button that opens the player's messages, with a red dot if there are new ones.</summary>
public sealed partial class MainUI
{
    public SceneObject m_ChatRedObj;

    public void OnClickSocialize() => UISocialize.Open();

    private void InitMessageButton()
    {
        EventDispatcher.Instance.AddListener(EventType.IMChatRedUpdate, SetChatRedState);
        ImManager.Instance.FetchSessions();
        SetChatRedState();
    }

    private void SetChatRedState() => m_ChatRedObj.IsActive = SocialSessionDataManager.Instance.GetAllChatRedNum();
}
