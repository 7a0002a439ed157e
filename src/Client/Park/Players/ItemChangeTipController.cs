namespace Client;

/// <summary>Shows for a moment what somebody got or gave.</summary>
public sealed class ItemChangeTipController : Component
{
    public Image icon;
    public Text amount;

    public void Show(string iconPath, int count, Vector3 position)
    {
        Util.LoadAndSetImageSprite(icon, iconPath);
        amount.Value = (count > 0 ? "+" : "") + count.ToString();
        UIUtils.PutAt(Object, position);
    }

    /// <summary>The animation calls this at its end.</summary>
    public void DestroySelf() => Object.Destroy();
}
