namespace Client;

/// <summary>An icon above a player's head that briefly shows what they got or gave away.</summary>
public sealed class ItemChangeTipController : Component
{
    public Image imageItem;
    public Image imageCount;

    /// <summary>Shows the number as text if there is no picture of it.</summary>
    public Text amount;

    public void Show(string imagePath, int count, Vector3 position)
    {
        UIUtils.MoveToUiPosition(Object, position);
        Util.LoadAndSetImageSprite(imageItem, imagePath);
        var picture = ResourceManager.Instance.LoadSprite(
            count < 0 ? $"UI/Common/Textures/img_number_{-count}" : $"UI/Common/Textures/img_number_p{count}");
        imageCount.Object.IsActive = picture is not null;
        amount.Object.IsActive = picture is null;
        if (picture is not null) imageCount.Sprite = picture;
        else amount.Value = $"{count:+0;-0}";
    }

    public void OnFlyOver() => Object.Destroy();
}
