namespace Client;

/// <summary>An amount of coins or a payment method that the player can select in the recharge window.</summary>
public sealed class RechargeItemView : Component
{
    public SceneObject imgSelect;
    public Text title;
    public Text? detail;
    public Image? imgIcon;

    private Action? onClick;

    public void InitData(string title, string detail, Sprite? icon, Action onClick)
    {
        this.title.Value = title;
        if (this.detail is { } text) text.Value = detail;
        if (icon is not null && imgIcon is { } image) image.Sprite = icon;
        this.onClick = onClick;
        imgSelect.IsActive = false;
    }

    public void SetSelected(bool isSelected) => imgSelect.IsActive = isSelected;

    public void OnClick() => onClick?.Invoke();
}
