/*
 * Shows one avatar in the window's list. InitData must run first, because the other methods need
 * the window and table row that it stores. Clicks go to the window, which answers through
 * SetSelected on each item.
 */
namespace Client;

/// <summary>An avatar in the shop.</summary>
public sealed class ChooseAvatarItemController : Component
{
    public Image imgAvatar;
    public SceneObject imgSelect;
    public Text textName;
    public SceneObject timePanel;
    public Text textInfo;

    private ChooseAvatarController mainController;
    private TableAvatar avatarConfig;
    private bool isOwned;

    public int GetAvatarID() => avatarConfig.ID;

    public TableAvatar GetAvatarConfig() => avatarConfig;

    public void InitData(ChooseAvatarController window, TableAvatar avatarRow)
    {
        mainController = window;
        avatarConfig = avatarRow;
        textName.Value = avatarRow.Name ?? "";
        Util.ShowHeadPic(imgAvatar, avatarRow.ID);
        imgSelect.IsActive = false;
        UpdateInfo();
    }

    public void SetSelected(bool isSelected) => imgSelect.IsActive = isSelected;

    public void OnClick() => mainController.SelectAvatarItem(this);

    /// <summary>Shows how long the player can still use the avatar, or what it costs.</summary>
    public void UpdateInfo()
    {
        timePanel.IsActive = avatarConfig.Price > 0;
        var left = DataManager.Instance.GetAvatarValidTime(avatarConfig.ID) - TimeUtil.GetServerTimeStampToMilliseconds();
        isOwned = DataManager.Instance.IsAvatarAvailable(avatarConfig.ID);
        // The time left is in milliseconds, so 90500 is passed on as 90. Zero or less means that
        // no time remains, and the price is shown.
        textInfo.Value = left > 0
            ? Util.GetTimeFormatWordString((int)(left / 1000)) + "后失效"
            : $"{avatarConfig.Price}金币/{Util.GetTimeFormatWordString(avatarConfig.ValidTime)}";
    }

    protected override void OnFrame()
    {
        if (!isOwned || avatarConfig.Price < 1) return;
        UpdateInfo();
        // UpdateInfo has just refreshed isOwned, so this runs once, on the frame when the avatar
        // expires; later frames return early.
        if (!isOwned) mainController.UpdateBtns();
    }
}
