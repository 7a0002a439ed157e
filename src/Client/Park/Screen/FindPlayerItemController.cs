namespace Client;

/// <summary>A player or resident in the search results.</summary>
public sealed class FindPlayerItemController : Component
{
    public Image head;
    public Text nameText;

    private FindPlayerController main;
    private PlayerData player;
    private string remark = "";

    /// <param name="remark">A short text that is shown before the player's name. After a long name, there would be no room for it.</param>
    public void InitData(FindPlayerController window, PlayerData player, string remark)
    {
        (main, this.player, this.remark) = (window, player, remark);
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
        nameText.Value = remark + name;
        Util.ShowHeadPic(head, avatar);
    }
}
