namespace Client;

/// <summary>What the player can do with somebody they tapped.</summary>
public sealed class UIPlayerInteractivePanel : UITopWindow
{
    public Text nameText;
    public Image head;

    private Player? player;

    public void ShowPanel(Player player)
    {
        this.player = player;
        Object.IsActive = true;
        nameText.Value = player.playerData.nick_name;
        Util.ShowHeadPic(head, player.playerData.avatar);
    }

    public void HidePanel() => Object.IsActive = false;

    public void OnClickFollow()
    {
        if (player is { } followed) GameManager.Instance.FollowPlayer(followed.playerData.uid);
        GameManager.Instance.CloseOperation();
    }

    public void OnClickGrab()
    {
        if (player is { } grabbed) GameManager.Instance.selfPlayer?.Grab(grabbed.playerData.uid);
        GameManager.Instance.CloseOperation();
    }
}
