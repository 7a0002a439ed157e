namespace Client;

/// <summary>The head of a conversation: whom the player writes with, and whether they are here.</summary>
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
