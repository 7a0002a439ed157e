using SkiaSharp;

namespace Client;

/// <summary>Loads pictures and voice messages from the park server, the game's own files or the web.</summary>
public static class MessageMedia
{
    private const string AvatarPrefix = "avatar:";
    private const string Park = "park:";
    private const string AssetPrefix = "Assets/";

    /// <summary>The maximum width and height of pictures that players send, in pixels. Larger pictures are scaled down.</summary>
    public const int MaxPictureSide = 1280;

    public static string GetPortraitUrl(int avatarId) => AvatarPrefix + avatarId.ToString();

    /// <summary>Returns the portrait for an address that begins with "avatar:", or null for any other address.</summary>
    public static Sprite? FindPortrait(string url) => GetAvatarId(url) is { } avatar ? Util.GetHeadPic(avatar) : null;

    /// <summary>Returns the avatar's id from an address that begins with "avatar:", or null for any other address.</summary>
    public static int? GetAvatarId(string url) =>
        url.StartsWith(AvatarPrefix, StringComparison.Ordinal) && int.TryParse(url.AsSpan(AvatarPrefix.Length), out var avatar)
            ? avatar : null;

    /// <param name="maxSide">The maximum width and height, in pixels. Larger pictures from a park server are scaled down to save
    /// memory.</param>
    /// <param name="done">Receives the picture, or null if it can't be loaded.</param>
    public static void LoadPicture(string url, int maxSide, Action<Sprite?> done)
    {
        if (url.StartsWith(AssetPrefix, StringComparison.Ordinal)) done(ResourceManager.Instance.LoadSprite(url));
        else if (IsParkUrl(url)) LoadFromPark(url, data => done(data.Length > 0 ? AsyncTaskManager.Decode(data, maxSide) : null));
        else AsyncTaskManager.Instance.LoadWebImage(url, done);
    }

    /// <param name="done">Receives the file from the park server, or an empty array if it can't be loaded.</param>
    public static void LoadFromPark(string url, Action<byte[]> done) => GameService.Instance.FetchMessageMedia(url, done);

    public static bool IsParkUrl(string url) => url.StartsWith(Park, StringComparison.Ordinal);

    /// <summary>Adds a parameter to a URL, for example to request a picture in another format.</summary>
    public static string AddQuery(string url, string query) => url + (url.Contains('?') ? '&' : '?') + query;

    /// <summary>Returns the picture as a JPEG file that is small enough to be sent.</summary>
    public static byte[] EncodeJpeg(Sprite picture)
    {
        using var small = Sprite.Shrink(picture.Image, MaxPictureSide);
        using var data = small.Encode(SKEncodedImageFormat.Jpeg, 75);
        return data.ToArray();
    }
}
