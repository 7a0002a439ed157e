using SkiaSharp;

namespace Client;

public static partial class Util
{
    private const int KeptPhotos = 20;

    /// <exception cref="IOException">The file is missing or can't be read to its end.</exception>
    public static byte[] ReadFileBytes(string path) => File.ReadAllBytes(path);

    /// <summary>A PNG or JPEG picture as a sprite; none when it can't be read.</summary>
    public static Sprite? LoadTextureFormBytes(byte[] bytes) => Sprite.Decode(bytes) is { } image ? new Sprite(image) : null;

    /// <summary>
    /// Where the next photo goes. Only the latest stay there: whatever the player saves has a copy among their own pictures.
    /// </summary>
    public static string NewPhotoFile()
    {
        var folder = Path.Combine(ClientSettings.Current.DataFolder, "Photo");
        foreach (var old in Directory.CreateDirectory(folder).GetFiles().OrderBy(file => file.LastWriteTimeUtc).SkipLast(KeptPhotos - 1))
            RemovePhoto(old.FullName);
        return Path.Combine(folder, $"{TimeUtil.GetServerTimeStampToMilliseconds()}.png");
    }

    /// <summary>Puts a copy among the player's own pictures, and says so to whoever still looks at the photo.</summary>
    public static void KeepPhoto(string path, UIPopWindow window) => PlatformCompatManager.Instance.SaveImage(path, (isSaved, place) =>
    {
        if (!window.IsAlive || window.m_IsClose) return;
        ShowFlyText(isSaved ? "保存成功" : "保存失败", 1);
        if (isSaved) ShowFlyText($"照片在 {Path.GetDirectoryName(place)}", 3);
    });

    public static void RemovePhoto(string path)
    {
        try
        {
            File.Delete(path);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            LogUtil.LogError($"The old picture {Path.GetFileName(path)} can't be removed: {failure.Message}");
        }
    }

    public static void SaveSprite(Sprite sprite, string path)
    {
        using var png = sprite.Image.Encode(SKEncodedImageFormat.Png, 100);
        WholeFile.Write(path, png.AsSpan());
        // Its window may have closed meanwhile, and then nobody else holds the picture that is being read.
        GC.KeepAlive(sprite);
    }

    /// <summary>
    /// Takes a part of what a camera has drawn. With a path it is written as a PNG file too, on another thread, which
    /// then runs the action; when the file can't be written, the action doesn't run.
    /// </summary>
    /// <param name="rect">In the picture's own pixels, from its upper left.</param>
    /// <returns>The part; none when nothing has been drawn.</returns>
    public static Sprite? CaptureScreen(CameraPicture target, SKRectI rect, string? filePath = null, Action? fileAction = null)
    {
        using var drawn = target.Read?.Invoke();
        if (drawn is null) return null;
        using var part = new SKBitmap(new SKImageInfo(rect.Width, rect.Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        using (var canvas = new SKCanvas(part)) canvas.DrawBitmap(drawn, -rect.Left, -rect.Top, SKSamplingOptions.Default);
        var taken = new Sprite(SKImage.FromBitmap(part));
        if (!string.IsNullOrEmpty(filePath)) Task.Run(() => Write(taken, filePath, fileAction));
        return taken;
    }

    /// <summary>Has a camera draw a picture of a size now, for whoever tests the game's looks.</summary>
    /// <param name="fileName">Keeps it as a PNG file of this name among the player's own files; none for not at all.</param>
    public static Sprite? CaptureScreenD(Camera camera, int width, int height, string? fileName = null)
    {
        using var target = new CameraPicture(width, height);
        var before = camera.Target;
        camera.Target = target;
        camera.Draw();
        camera.Target = before;
        var taken = CaptureScreen(target, new SKRectI(0, 0, width, height));
        if (taken is null || string.IsNullOrEmpty(fileName)) return taken;
        var folder = Path.Combine(ClientSettings.Current.DataFolder, "captures");
        Directory.CreateDirectory(folder);
        SaveSprite(taken, $"{folder}/{fileName}.png");
        return taken;
    }

    private static void Write(Sprite picture, string path, Action? done)
    {
        try
        {
            SaveSprite(picture, path);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            LogUtil.LogError($"The picture {Path.GetFileName(path)} can't be written: {failure.Message}");
            return;
        }
        done?.Invoke();
    }
}
