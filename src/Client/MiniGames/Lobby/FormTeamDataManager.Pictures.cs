using System.Runtime.CompilerServices;

namespace Client;

/// <summary>Loads and shows pictures of the players in the lobby, and other pictures from the web.</summary>
public sealed partial class FormTeamDataManager
{
    private readonly Dictionary<string, Sprite> m_HeadIconDic = [];
    private readonly Dictionary<string, Sprite> webImageDic = [];
    private readonly ConditionalWeakTable<Image, string> wanted = [];

    /// <summary>Shows a player's picture as soon as it is loaded.</summary>
    /// <param name="placeholder">The picture to show until then, or null to leave the image as it is.</param>
    /// <param name="isLaughing">Whether the player's avatar laughs, as it does after a victory.</param>
    public void ShowHeadPic(Image? image, string url, Sprite? placeholder = null, bool isLaughing = false)
    {
        // Players without a photo are shown as their avatar.
        if (image is null || MessageMedia.GetAvatarId(url) is not { } avatar)
        {
            Show(image, url, placeholder, GetHeadPic);
            return;
        }
        wanted.AddOrUpdate(image, url);
        if (placeholder is not null) image.Sprite = placeholder;
        Util.ShowHeadPic(image, avatar, isLaughing);
    }

    /// <summary>Shows the picture of a gift as soon as it is loaded.</summary>
    public void ShowWebImage(Image? image, string url)
    {
        if (url.Length > 0) Show(image, url, null, GetWebImage);
    }

    /// <summary>Returns a player's picture, or null if it isn't loaded yet.</summary>
    /// <param name="onHeadLoad">Called with the picture, at once or when it is loaded.</param>
    public Sprite? GetHeadPic(string url, Action<string, Sprite?>? onHeadLoad = null)
    {
        if ((m_HeadIconDic.GetValueOrDefault(url) ?? MessageMedia.FindPortrait(url)) is { } known)
        {
            onHeadLoad?.Invoke(url, known);
            return known;
        }
        Load(url, "?x-image-process=image/resize,w_160/quality,q_80/format,png", picture =>
        {
            SetHeadPic(url, picture);
            onHeadLoad?.Invoke(url, picture);
        });
        return null;
    }

    public void SetHeadPic(string url, Sprite? picture)
    {
        // Don't store a failed download, so that the next attempt can succeed.
        if (picture is null || m_HeadIconDic.GetValueOrDefault(url) == picture) return;
        m_HeadIconDic[url] = picture;
        EventDispatcher.Instance.DispatchEvent(EventType.FormTeamHeadIconLoad, url, picture);
    }

    public Sprite? GetWebImage(string url, Action<string, Sprite?>? onImageLoad = null)
    {
        // Pictures without a web address are part of the game's own files.
        if (!webImageDic.TryGetValue(url, out var known) && !IsWebUrl(url) && ResourceManager.Instance.LoadSprite(url) is { } own)
            known = webImageDic[url] = own;
        if (known is not null)
        {
            onImageLoad?.Invoke(url, known);
            return known;
        }
        Load(url, "?x-image-process=image/resize,w_200/format,png", picture =>
        {
            if (picture is not null) webImageDic[url] = picture;
            onImageLoad?.Invoke(url, picture);
        });
        return null;
    }

    private static bool IsWebUrl(string url) => url.StartsWith("http", StringComparison.Ordinal);

    private void Show(Image? image, string url, Sprite? placeholder, Func<string, Action<string, Sprite?>, Sprite?> loadPicture)
    {
        if (image is null) return;
        // Remember the latest request for this image, so that a picture that loads late can't replace a newer one.
        wanted.AddOrUpdate(image, url);
        var known = loadPicture(url, (_, picture) =>
        {
            if (picture is not null && image.IsAlive && wanted.TryGetValue(image, out var now) && now == url) image.Sprite = picture;
        });
        if (known is null && placeholder is not null) image.Sprite = placeholder;
    }

    private static void Load(string url, string sizeQuery, Action<Sprite?> onLoad)
    {
        if (IsWebUrl(url)) AsyncTaskManager.Instance.SafeLoadWebImage(url + sizeQuery, onLoad);
    }
}
