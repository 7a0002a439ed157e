namespace Client;

/// <summary>The header of a private conversation. It shows the friend's name, and whether they are online.</summary>
public sealed class ChatPlayerState : Component
{
    public Text nameText;
    public PlayerStateView state;

    public void SetData(SocialSessionDataManager.SessionData? session)
    {
        if (session is null) return;
        nameText.Value = string.IsNullOrEmpty(session.RemarkName) ? session.Name : $"{session.RemarkName}({session.Name})";
        state.Show(session.State);
    }
}
