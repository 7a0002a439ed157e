namespace Client;

/// <summary>Somebody who could get a present.</summary>
public sealed class GoodsBuyConfirmItemController : Component
{
    public Text textName;

    private Action<string>? onSelect;

    public void InitData(string name, Action<string> onSelect)
    {
        textName.Value = name;
        this.onSelect = onSelect;
    }

    public void OnClickSelect() => onSelect?.Invoke(textName.Value);
}
