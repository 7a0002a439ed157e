using Engine;
using Raylib_cs;
using SkiaSharp;

namespace Drawing;

/// <summary>A picture on the graphics card that cameras draw into.</summary>
internal sealed unsafe class PictureBuffer : IDisposable
{
    private readonly uint buffer;
    private readonly uint color;
    private readonly uint depth;

    public PictureBuffer(int width, int height)
    {
        (Width, Height) = (width, height);
        buffer = Rlgl.LoadFramebuffer();
        color = Rlgl.LoadTexture(null, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
        depth = Rlgl.LoadTextureDepth(width, height, true);
        Rlgl.EnableFramebuffer(buffer);
        Rlgl.FramebufferAttach(buffer, color, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Texture2D, 0);
        Rlgl.FramebufferAttach(buffer, depth, FramebufferAttachType.Depth, FramebufferAttachTextureType.Renderbuffer, 0);
        Rlgl.DisableFramebuffer();
    }

    public int Width { get; }

    public int Height { get; }

    public uint Texture => color;

    public int LastUse { get; set; }

    public void Begin()
    {
        Rlgl.EnableFramebuffer(buffer);
        Rlgl.Viewport(0, 0, Width, Height);
    }

    /// <summary>The picture in the computer's own memory, for files and for whoever keeps it.</summary>
    public SKImage Read()
    {
        var info = new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        var pixels = Rlgl.ReadTexturePixels(color, Width, Height, PixelFormat.UncompressedR8G8B8A8);
        using var upright = SKData.Create(info.BytesSize);
        var row = info.RowBytes;
        // The card counts its rows from the bottom.
        for (var y = 0; y < Height; y++)
            new Span<byte>((byte*)pixels + (Height - 1 - y) * row, row).CopyTo(new Span<byte>((byte*)upright.Data + y * row, row));
        Raylib.MemFree(pixels);
        return SKImage.FromPixels(info, upright, row);
    }

    public void Dispose()
    {
        Rlgl.UnloadFramebuffer(buffer);
        Rlgl.UnloadTexture(color);
    }
}
