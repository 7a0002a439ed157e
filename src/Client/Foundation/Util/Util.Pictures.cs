using SkiaSharp;

namespace Client;

public static partial class Util
{
    private const int KeptPhotos = 20;

    /// <exception cref="IOException">Thrown if the file doesn't exist, or can't be read completely.</exception>
    public static byte[] ReadFileBytes(string path) => File.ReadAllBytes(path);

    /// <summary>Creates a sprite from a PNG or JPEG picture. Returns null if the data is invalid.</summary>
    public static Sprite? LoadTextureFormBytes(byte[] bytes) => Sprite.Decode(bytes) is { } image ? new Sprite(image) : null;

    /// <summary>Returns the path for a new photo, and deletes the oldest photos. Copies in the player's picture folder are kept.</summary>
    public static string GetNewPhotoPath()
    {
        var folder = Path.Combine(ClientSettings.Current.DataFolder, "Photo");
        foreach (var old in Directory.CreateDirectory(folder).GetFiles().OrderBy(file => file.LastWriteTimeUtc).SkipLast(KeptPhotos - 1))
            RemovePhoto(old.FullName);
        return Path.Combine(folder, $"{TimeUtil.GetServerTimeStampToMilliseconds()}.png");
    }

    /// <summary>Copies a photo to the player's picture folder, and tells the player whether this has worked.</summary>
    public static void SavePhoto(string photoPath, UIPopWindow photoWindow) =>
        PlatformCompatManager.Instance.SaveImage(photoPath, (isSaved, place) =>
    {
        if (!photoWindow.IsAlive || photoWindow.m_IsClose) return;
        ShowFlyText(isSaved ? "保存成功" : "保存失败", 1);
        if (isSaved) ShowFlyText($"照片在 {Path.GetDirectoryName(place)}", 3);
    });

    public static void RemovePhoto(string photoPath)
    {
        try
        {
            File.Delete(photoPath);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            LogUtil.LogError($"The old picture {Path.GetFileName(photoPath)} can't be removed: {failure.Message}");
        }
    }

    public static void SaveSprite(Sprite sprite, string path)
    {
        using var png = sprite.Image.Encode(SKEncodedImageFormat.Png, 100);
        AtomicFile.Write(path, png.AsSpan());
        // Keep the picture in memory until it is saved, even if its window is closed in the meantime.
        GC.KeepAlive(sprite);
    }

    /// <summary>
    /// Copies part of a camera's picture, and saves it in the background if a file path is given. Returns null if the camera hasn't drawn
    /// anything.
    /// </summary>
    /// <param name="rect">The part to copy, in pixels from the upper left corner.</param>
    /// <param name="filePath">The path of a PNG file, or null.</param>
    /// <param name="fileAction">Runs in the background after the file has been saved, but not if saving fails.</param>
    public static Sprite? CaptureScreen(CameraPicture target, SKRectI rect, string? filePath = null, Action? fileAction = null)
    {
        using var drawn = target.ReadPixels?.Invoke();
        if (drawn is null) return null;
        using var part = new SKBitmap(new SKImageInfo(rect.Width, rect.Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        using (var canvas = new SKCanvas(part)) canvas.DrawBitmap(drawn, -rect.Left, -rect.Top, SKSamplingOptions.Default);
        var taken = new Sprite(SKImage.FromBitmap(part));
        if (!string.IsNullOrEmpty(filePath)) Task.Run(() => SaveSpriteOrLogError(taken, filePath, fileAction));
        return taken;
    }

    /// <summary>Renders a camera's view as a picture of the given size.</summary>
    /// <param name="fileName">The name of a PNG file in the player's folder to save the picture to, or null.</param>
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

    private static void SaveSpriteOrLogError(Sprite picture, string path, Action? onSaved)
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
        onSaved?.Invoke();
    }
}
