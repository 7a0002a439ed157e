/*
 * Opens the picture window without a URL, so nothing is downloaded: either the spinner keeps
 * turning, or a picture from the assets is shown.
 */
namespace Gallery;

public sealed class UIShowImagePanelSample : Sample
{
    public void ShowWhileLoading() => Open(null);

    public void ShowWidePicture() => Open("Assets/GameRes/UI/Common/Textures/Emoji/emoji_01.png");

    private static void Open(string? picturePath) => UIManager.Instance.ShowSubPopWindow(UIDef.UIShowImage, window =>
    {
        if (picturePath is not null) ((UIShowImagePanel)window).ShowPicture(ResourceManager.Instance.LoadSprite(picturePath)!);
    });
}
