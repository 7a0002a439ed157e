using SkiaSharp;

namespace Client;

/// <summary>
/// Loads pictures and voice messages. Addresses begin with "avatar:" for portraits, "park:" for files on the park server, and "Assets/" for
/// the game's own pictures. All others are URLs.
/// </summary>
public static class MessageMedia
{
    private const string Avatar = "avatar:";
    private const string Park = "park:";
    private const string Own = "Assets/";

    /// <summary>The longest side of a picture that players can send, in pixels. Larger pictures are scaled down.</summary>
    public const int LongestSide = 1280;

    public static string PortraitOf(int avatar) => Avatar + avatar.ToString();

    /// <summary>Returns the portrait for an address that begins with "avatar:", or null for any other address.</summary>
    public static Sprite? FindPortrait(string url) => AvatarOf(url) is { } avatar ? Util.GetHeadPic(avatar) : null;

    /// <summary>Returns the id of the avatar if an address begins with "avatar:", or null for any other address.</summary>
    public static int? AvatarOf(string url) =>
        url.StartsWith(Avatar, StringComparison.Ordinal) && int.TryParse(url.AsSpan(Avatar.Length), out var avatar) ? avatar : null;

    /// <param name="longest">The longest side that is needed, in pixels. Larger pictures from a park server are scaled down to save
    /// memory.</param>
    /// <param name="done">Receives the picture, or null if it can't be loaded.</param>
    public static void LoadPicture(string url, int longest, Action<Sprite?> done)
    {
        if (url.StartsWith(Own, StringComparison.Ordinal)) done(ResourceManager.Instance.LoadSprite(url));
        else if (IsInPark(url)) Load(url, data => done(data.Length > 0 ? AsyncTaskManager.Decode(data, longest) : null));
        else AsyncTaskManager.Instance.LoadWebImage(url, done);
    }

    /// <param name="done">Receives the file from the park server, or an empty array if it can't be loaded.</param>
    public static void Load(string url, Action<byte[]> done) => GameService.Instance.FetchMessageMedia(url, done);

    public static bool IsInPark(string url) => url.StartsWith(Park, StringComparison.Ordinal);

    /// <summary>Adds a parameter to a URL, for example to request a picture in another format.</summary>
    public static string WithQuery(string url, string query) => url + (url.Contains('?') ? '&' : '?') + query;

    /// <summary>Returns the picture as a JPEG file that is small enough to be sent.</summary>
    public static byte[] Encode(Sprite picture)
    {
        using var small = Sprite.Shrink(picture.Image, LongestSide);
        using var data = small.Encode(SKEncodedImageFormat.Jpeg, 75);
        return data.ToArray();
    }
}
