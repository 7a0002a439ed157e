namespace Gallery;

public sealed class UIShowImagePanelSample : Sample
{
    public void Loading() => Open(null);

    public void Wide() => Open("Assets/GameRes/UI/Common/Textures/Emoji/emoji_01.png");

    private static void Open(string? picture) => UIManager.Instance.ShowSubPopWindow(UIDef.UIShowImage, window =>
    {
        if (picture is not null) ((UIShowImagePanel)window).ShowPicture(ResourceManager.Instance.LoadSprite(picture)!);
    });
}
