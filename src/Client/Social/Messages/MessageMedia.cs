using SkiaSharp;

namespace Client;

/// <summary>
/// What the addresses in messages stand for: "avatar:" and a number is the portrait of a look, "park:" something that the
/// park keeps for the two who write each other; the game's own pictures go by their path, and all others are on the web.
/// </summary>
public static class MessageMedia
{
    private const string Avatar = "avatar:";
    private const string Park = "park:";
    private const string Own = "Assets/";

    /// <summary>Nobody sends a larger picture.</summary>
    public const int LongestSide = 1280;

    public static string PortraitOf(int avatar) => Avatar + avatar.ToString();

    /// <summary>A portrait that is here already; none for all else.</summary>
    public static Sprite? FindPortrait(string url) => AvatarOf(url) is { } avatar ? Util.GetHeadPic(avatar) : null;

    /// <summary>Whose portrait an address stands for, if any.</summary>
    public static int? AvatarOf(string url) =>
        url.StartsWith(Avatar, StringComparison.Ordinal) && int.TryParse(url.AsSpan(Avatar.Length), out var avatar) ? avatar : null;

    /// <param name="longest">The pixels that it is shown with: it takes no more memory, whatever a park sends.</param>
    /// <param name="done">Gets the picture, or none.</param>
    public static void LoadPicture(string url, int longest, Action<Sprite?> done)
    {
        if (url.StartsWith(Own, StringComparison.Ordinal)) done(ResourceManager.Instance.LoadSprite(url));
        else if (IsInPark(url)) Load(url, data => done(data.Length > 0 ? AsyncTaskManager.Decode(data, longest) : null));
        else AsyncTaskManager.Instance.LoadWebImage(url, done);
    }

    /// <param name="done">Gets what the park keeps under an address; nothing when it can't be had.</param>
    public static void Load(string url, Action<byte[]> done) => GameService.Instance.FetchMessageMedia(url, done);

    public static bool IsInPark(string url) => url.StartsWith(Park, StringComparison.Ordinal);

    /// <summary>An address with one more wish to the server that gives the picture.</summary>
    public static string WithQuery(string url, string query) => url + (url.Contains('?') ? '&' : '?') + query;

    /// <summary>A picture small enough to send.</summary>
    public static byte[] Encode(Sprite picture)
    {
        using var small = Sprite.Shrink(picture.Image, LongestSide);
        using var data = small.Encode(SKEncodedImageFormat.Jpeg, 75);
        return data.ToArray();
    }
}
