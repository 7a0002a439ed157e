namespace Client;

/// <summary>A player or resident in the search results.</summary>
public sealed class FindPlayerItemController : Component
{
    public Image head;
    public Text nameText;

    private FindPlayerController main;
    private PlayerData player;
    private bool isAway;

    /// <param name="isAway">Whether to show that the player isn't nearby.</param>
    public void InitData(FindPlayerController window, PlayerData player, bool isAway)
    {
        (main, this.player, this.isAway) = (window, player, isAway);
        Show(player.nick_name, player.avatar);
    }

    public void ChangeRoleData(RoleData role)
    {
        if (role.uid == player.uid) Show(role.nick_name, role.avatar);
    }

    public void OnClickFollow() => main.FollowPlayer(player.uid);

    /// <summary>Opens the card of the player who was found, no matter how far away they are.</summary>
    public void OnClickFace()
    {
        main.Close();
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: player);
    }

    private void Show(string name, int avatar)
    {
        nameText.Value = isAway ? $"{name}（不在附近）" : name;
        Util.ShowHeadPic(head, avatar);
    }
}
