/*
 * Shows a player's name and avatar, with a button to invite them to the team. ShowPlayer stores
 * the uid, which later decides whether an avatar change concerns this row and who gets the
 * invitation.
 */
namespace Client;

/// <summary>A row in the list of players who can be invited to the team.</summary>
public sealed class AppleContestInvitedPlayerItemController : Component
{
    public Image imageAvatar;
    public Text textName;
    public Button btnInvited;

    private long uid;

    public void ShowPlayer(PlayerData player)
    {
        // Enable the button only when the row gets a different player. Showing the same player
        // again must not allow a second invitation.
        if (player.uid != uid) btnInvited.IsInteractable = true;
        uid = player.uid;
        Show(player.nick_name, player.avatar);
    }

    public void OnAvatarChanged(RoleData role)
    {
        if (role.uid == uid) Show(role.nick_name, role.avatar);
    }

    public void OnClickInvited()
    {
        var team = DataManager.Instance.selfTeamID;
        // Team 0 means that the player has no team to invite anyone to.
        if (team == 0) return;
        GameService.Instance.InvitePlayer(team, uid);
        btnInvited.IsInteractable = false;
    }

    private void Show(string name, int avatarId)
    {
        textName.Value = name;
        Util.ShowHeadPic(imageAvatar, avatarId);
    }
}
