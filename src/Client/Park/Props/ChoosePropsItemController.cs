/*
 * Is one row of the prop window. InitData ties it to its window and table row, and a click goes to
 * the window, which then calls SetSelected on its rows. While enabled, the row refreshes its price
 * when prop counts change.
 */
namespace Client;

/// <summary>A prop that the player can choose, with its price.</summary>
public sealed class ChoosePropsItemController : Component
{
    public Image imgProp;
    public SceneObject imgSelect;
    public Text textName;
    public Text textPrice;

    private ChoosePropsController mainController;
    private TableProps propConfig;

    public int PropID => propConfig.ID;

    public void InitData(ChoosePropsController window, TableProps propRow)
    {
        mainController = window;
        propConfig = propRow;
        textName.Value = propRow.Name ?? "";
        Util.LoadAndSetImageSprite(imgProp, $"UI/Common/Textures/{propRow.Icon}");
        imgSelect.IsActive = false;
        UpdateInfo();
    }

    public void SetSelected(bool isSelected) => imgSelect.IsActive = isSelected;

    public void OnClick() => mainController.SelectAvatarItem(this);

    protected override void OnEnable() => EventDispatcher.Instance.AddListener(EventType.PropCountChange, UpdateInfo);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    private void UpdateInfo()
    {
        // The event can arrive before InitData has set the prop. Skipping it loses nothing,
        // because InitData calls this method itself.
        if (propConfig is not null) textPrice.Value = PropsManager.Instance.HaveFreeProps(propConfig.ID) ? "本次免费" : $"{propConfig.Price}金币";
    }
}
