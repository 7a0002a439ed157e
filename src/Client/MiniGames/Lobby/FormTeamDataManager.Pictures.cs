using System.Runtime.CompilerServices;

namespace Client;

/// <summary>The pictures of the people in the lobby, and others from the web.</summary>
public sealed partial class FormTeamDataManager
{
    private readonly Dictionary<string, Sprite> m_HeadIconDic = [];
    private readonly Dictionary<string, Sprite> webImageDic = [];
    private readonly ConditionalWeakTable<Image, string> wanted = [];

    /// <summary>Shows somebody's picture, also when it comes only later.</summary>
    /// <param name="absent">What is seen until then; without it, what was there before.</param>
    /// <param name="laughs">Whoever has won is seen laughing.</param>
    public void ShowHeadPic(Image? image, string url, Sprite? absent = null, bool laughs = false)
    {
        // Players without a picture of their own look like their character in the park.
        if (image is null || MessageMedia.AvatarOf(url) is not { } avatar)
        {
            Show(image, url, absent, GetHeadPic);
            return;
        }
        wanted.AddOrUpdate(image, url);
        if (absent is not null) image.Sprite = absent;
        Util.ShowHeadPic(image, avatar, laughs);
    }

    /// <summary>Shows the picture of a present.</summary>
    public void ShowWebImage(Image? image, string url)
    {
        if (url.Length > 0) Show(image, url, null, GetWebImage);
    }

    /// <returns>The picture, when it is at hand.</returns>
    /// <param name="onHeadLoad">Gets the picture, now or later.</param>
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
        // A load that failed may work the next time.
        if (picture is null || m_HeadIconDic.GetValueOrDefault(url) == picture) return;
        m_HeadIconDic[url] = picture;
        EventDispatcher.Instance.DispatchEvent(EventType.FormTeamHeadIconLoad, url, picture);
    }

    public Sprite? GetWebImage(string url, Action<string, Sprite?>? onImageLoad = null)
    {
        // The park's own presents have theirs in the game.
        if (!webImageDic.TryGetValue(url, out var known) && !IsFromWeb(url) && ResourceManager.Instance.LoadSprite(url) is { } own)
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

    private static bool IsFromWeb(string url) => url.StartsWith("http", StringComparison.Ordinal);

    private void Show(Image? image, string url, Sprite? absent, Func<string, Action<string, Sprite?>, Sprite?> get)
    {
        if (image is null) return;
        // By the time a picture comes, a row may show something else.
        wanted.AddOrUpdate(image, url);
        var known = get(url, (_, picture) =>
        {
            if (picture is not null && image.IsAlive && wanted.TryGetValue(image, out var now) && now == url) image.Sprite = picture;
        });
        if (known is null && absent is not null) image.Sprite = absent;
    }

    private static void Load(string url, string size, Action<Sprite?> onLoad)
    {
        if (IsFromWeb(url)) AsyncTaskManager.Instance.SafeLoadWebImage(url + size, onLoad);
    }
}
