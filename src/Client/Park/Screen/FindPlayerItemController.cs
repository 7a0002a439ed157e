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
        // Show the park's owner who isn't here, because it could be somebody who disturbs others without being seen.
        nameText.Value = GameManager.Instance.GetPlayer(player.uid) is null ? $"{name}（在别的地方）" : name;
        Util.ShowHeadPic(head, avatar);
    }
}
