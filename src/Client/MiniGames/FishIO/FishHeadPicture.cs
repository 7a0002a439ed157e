namespace Client;

/// <summary>The portrait on a row that may show somebody else before the picture has come.</summary>
internal sealed class FishHeadPicture
{
    private string wanted = "";

    public void Show(Image image, string url)
    {
        wanted = url;
        FormTeamDataManager.Instance.GetHeadPic(url, (loaded, picture) =>
        {
            if (image.IsAlive() && picture is not null && loaded == wanted) image.Sprite = picture;
        });
    }
}
