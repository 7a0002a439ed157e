namespace Client;

public sealed partial class UIPlayerInteractivePanel
{
    public SceneObject buttonFriend;

    /// <summary>Writes to a friend, and asks everybody else to become one.</summary>
    public void OnClickFriend()
    {
        HidePanel();
        if (targetPlayer is { IsAlive: true } player) ImManager.Instance.Meet(player.playerData.uid);
    }
}
