namespace Client;

/// <summary>Someone whom the player can invite to their team. The button works only once.</summary>
public sealed class AppleContestInvitedPlayerItemController : Component
{
    public Image imageAvatar;
    public Text textName;
    public Button btnInvited;

    private long uid;

    public void InitData(PlayerData player)
    {
        if (player.uid != uid) btnInvited.IsInteractable = true;
        uid = player.uid;
        Show(player.nick_name, player.avatar);
    }

    public void ChangeRoleData(RoleData role)
    {
        if (role.uid == uid) Show(role.nick_name, role.avatar);
    }

    public void OnClickInvited()
    {
        var team = DataManager.Instance.selfTeamID;
        if (team == 0) return;
        GameService.Instance.InvitePlayer(team, uid);
        btnInvited.IsInteractable = false;
    }

    private void Show(string name, int avatar)
    {
        textName.Value = name;
        Util.ShowHeadPic(imageAvatar, avatar);
    }
}
