namespace Client;

/// <summary>A player or resident in the search results.</summary>
public sealed class FindPlayerItemController : Component
{
    public Image head;
    public Text nameText;

    private FindPlayerController main;
    private PlayerData player;

    public void InitData(FindPlayerController window, PlayerData player)
    {
        (main, this.player) = (window, player);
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
        nameText.Value = name;
        Util.ShowHeadPic(head, avatar);
    }
}
