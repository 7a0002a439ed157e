/*
 * Shows a player's picture and name, and passes clicks to the ChoosePlayerController, which
 * decides which row is highlighted.
 */
namespace Client;

/// <summary>A row in the list of players who can receive a gift.</summary>
public sealed class ChoosePlayerItemController : Component
{
    public Image imageAvatar;
    public Text textName;
    public Image bgImage;

    private ChoosePlayerController mainController;

    [NotASetting]
    public RoleData roleData { get; private set; }

    public void InitData(ChoosePlayerController window, RoleData role)
    {
        mainController = window;
        // Has to be set before the call below, which compares uids with it and would skip a
        // different player.
        roleData = role;
        UpdateRoleData(role);
    }

    public void UpdateRoleData(RoleData role)
    {
        // The window passes every avatar change to all its rows, so each row picks out its own
        // player.
        if (role.uid != roleData.uid) return;
        roleData = role;
        textName.Value = role.nick_name;
        Util.ShowHeadPic(imageAvatar, role.avatar);
    }

    public void SetHighlighted(bool isChosen) => RowColors.SetHighlight(bgImage, isChosen);

    public void OnClick() => mainController.Select(this);
}
