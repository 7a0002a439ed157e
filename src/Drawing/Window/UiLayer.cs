using SkiaSharp;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Draws the game's UI over the scene.</summary>
internal sealed class UiLayer : IDisposable
{
    private const int FramesToKeep = 600;

    private readonly bool hasDepth;
    private readonly GRGlInterface access;
    private readonly GRContext context;
    private readonly Dictionary<uint, SKImage> sharedImages = [];
    private GRBackendRenderTarget? target;
    private SKSurface? surface;
    private int frame;

    public UiLayer(bool hasDepth)
    {
        this.hasDepth = hasDepth;
        access = GRGlInterface.Create(FindFunction)
            ?? throw new InvalidOperationException("Windows can't be drawn: OpenGL gives no access to its functions.");
        context = GRContext.CreateGl(access)
            ?? throw new InvalidOperationException("Windows can't be drawn: the graphics driver is too old.");
    }

    /// <param name="paint">Paints the UI. Positions are in window pixels from the upper left corner.</param>
    public void Paint(int width, int height, Action<SKCanvas> paint)
    {
        if (surface is null || target!.Width != width || target.Height != height) Resize(width, height);
        context.ResetContext();
        paint(surface!.Canvas);
        context.Flush();
        // Free images that haven't been used for a while, such as the picture on the start screen.
        if (++frame % FramesToKeep == 0) context.PurgeUnusedResources(5000);
    }

    /// <summary>Makes a texture available to the UI as an image. The image changes together with the texture.</summary>
    public SKImage ShareTexture(uint texture, int width, int height)
    {
        if (sharedImages.TryGetValue(texture, out var image)) return image;
        using var backendTexture = new GRBackendTexture(width, height, false, new GRGlTextureInfo(Gl.Texture2D, texture, Gl.Rgba8));
        return sharedImages[texture] = SKImage.FromTexture(context, backendTexture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
    }

    /// <summary>Copies a shared texture from the graphics card into normal memory, for example to save it in a file.</summary>
    public SKBitmap CopyPixels(uint texture)
    {
        var image = sharedImages[texture];
        var bitmap = new SKBitmap(image.Info);
        context.ResetContext();
        image.ReadPixels(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes, 0, 0);
        return bitmap;
    }

    /// <summary>Copies everything that the window shows into normal memory.</summary>
    public SKBitmap CopyPixels()
    {
        var bitmap = new SKBitmap(target!.Width, target.Height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        surface!.ReadPixels(bitmap.Info, bitmap.GetPixels(), bitmap.RowBytes, 0, 0);
        return bitmap;
    }

    public void ReleaseTexture(uint texture)
    {
        if (sharedImages.Remove(texture, out var image)) image.Dispose();
    }

    public void Dispose()
    {
        foreach (var image in sharedImages.Values) image.Dispose();
        surface?.Dispose();
        target?.Dispose();
        context.Dispose();
        access.Dispose();
    }

    private static unsafe nint FindFunction(string name) => name switch
    {
        "glBindFramebuffer" => (nint)Gl.BindFramebuffer,
        "glTexSubImage2D" when GraphicsCard.IsMissing => (nint)(delegate* unmanaged<uint, int, int, int, int, int, uint, uint, void*, void>)
            &Fences.FillTexture,
        // Report EGL functions as missing, because using them would crash the game in windows without EGL.
        _ => name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name),
    };

    private void Resize(int width, int height)
    {
        surface?.Dispose();
        target?.Dispose();
        target = new GRBackendRenderTarget(width, height, 0, hasDepth ? 8 : 0, new GRGlFramebufferInfo(0, Gl.Rgba8));
        surface = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new InvalidOperationException("Windows can't be drawn: the graphics driver offers no surface for them.");
    }
}
