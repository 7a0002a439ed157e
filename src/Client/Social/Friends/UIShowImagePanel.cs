namespace Client;

/// <summary>
/// Shows a picture from a message in full size. Pictures wider than the screen are scaled down, and tall ones can be scrolled.
/// </summary>
public sealed class UIShowImagePanel : UISubPopWindow<string>
{
    private const string AsPng = "x-image-process=image/format,png";
    private const float SpinnerSpeed = 100;

    public Image picture;
    public SceneObject spinner;
    public ScrollView view;

    /// <param name="arg">The URL of the picture.</param>
    protected override void OnOpened(string? arg)
    {
        picture.Object.IsActive = false;
        spinner.IsActive = true;
        if (arg is { } url) Download(url);
    }

    public void ShowPicture(Sprite sprite)
    {
        spinner.IsActive = false;
        picture.Sprite = sprite;
        picture.Object.IsActive = true;
        var availableSize = UIRoot.Instance.m_Pop?.Get<UIRect>()?.Actual ?? World.Surface.Size;
        // Show the picture in its original size, with one picture pixel per screen pixel.
        var size = new Vector2(sprite.Width, sprite.Height) / World.Surface.PixelsPerUnit;
        if (size.X > availableSize.X) size *= availableSize.X / size.X;
        picture.Rect.Size = size;
        view.Content.Size = view.Content.Size with { Y = Math.Max(size.Y, availableSize.Y) };
        view.Enabled = size.Y > availableSize.Y;
    }

    protected override void OnFrame()
    {
        if (spinner.IsActive) spinner.Transform.LocalAngles -= new Vector3(0, 0, SpinnerSpeed * World.Time.Delta);
    }

    private void Download(string url) =>
        MessageMedia.LoadPicture(
            MessageMedia.IsParkUrl(url) ? url : MessageMedia.AddQuery(url, AsPng), MessageMedia.MaxPictureSide, sprite =>
        {
            if (sprite is null) LogUtil.LogDebug("The picture can't be shown.");
            else if (IsAlive) ShowPicture(sprite);
        });
}
