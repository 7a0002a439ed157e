namespace Client;

/// <summary>A player or resident in the search results.</summary>
public sealed class FindPlayerItemController : Component
{
    public Image head;
    public Text nameText;

    private FindPlayerController main;
    private long uid;

    public void InitData(FindPlayerController window, PlayerData player)
    {
        this.main = window;
        uid = player.uid;
        Show(player.nick_name, player.avatar);
    }

    public void ChangeRoleData(RoleData role)
    {
        if (role.uid == uid) Show(role.nick_name, role.avatar);
    }

    public void OnClickFollow() => main.FollowPlayer(uid);

    /// <summary>Opens the card of the player who was found, no matter how far away they are.</summary>
    public void OnClickFace()
    {
        main.Close();
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: uid);
    }

    private void Show(string name, int avatar)
    {
        nameText.Value = name;
        Util.ShowHeadPic(head, avatar);
    }
}
