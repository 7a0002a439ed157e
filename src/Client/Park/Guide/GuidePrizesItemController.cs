/*
 * Shows one avatar in the prize window and forwards clicks to GuidePrizesChooseController. That
 * controller calls InitData first, moves the selection mark with Select and Deselect, and calls
 * UpdateInfo when avatar data changes.
 */
namespace Client;

/// <summary>An avatar that the player can choose as a prize in the guide book.</summary>
public sealed class GuidePrizesItemController : Component
{
    public GuidePrizesChooseController mainController;
    public Image imgAvatar;
    public SceneObject imgSelect;
    public Text textName;

    /// <summary>
    /// Unset until InitData runs, so UpdateInfo and GetAvatarID can't be used before that.
    /// </summary>
    private TableItem avatarConfig;

    public void InitData(TableItem avatarRow)
    {
        avatarConfig = avatarRow;
        Util.ShowHeadPic(imgAvatar, avatarRow.ID);
        Deselect();
        UpdateInfo();
    }

    public void Select() => imgSelect.IsActive = true;

    public void Deselect() => imgSelect.IsActive = false;

    public void UpdateInfo() => textName.Value = avatarConfig.Name ?? "";

    public void OnClick() => mainController.SelectAvatarItem(this);

    public int GetAvatarID() => avatarConfig.ID;

    public TableItem GetAvatarConfig() => avatarConfig;
}
