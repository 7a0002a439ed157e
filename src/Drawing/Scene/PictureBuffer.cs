using Raylib_cs;
using SkiaSharp;

namespace Drawing;

/// <summary>A picture on the graphics card that cameras draw into.</summary>
internal sealed unsafe class PictureBuffer : IDisposable
{
    private readonly uint buffer;

    public PictureBuffer(int width, int height)
    {
        (Width, Height) = (width, height);
        buffer = Rlgl.LoadFramebuffer();
        Texture = Rlgl.LoadTexture(null, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
        var depth = Rlgl.LoadTextureDepth(width, height, true);
        Rlgl.EnableFramebuffer(buffer);
        Rlgl.FramebufferAttach(buffer, Texture, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Texture2D, 0);
        Rlgl.FramebufferAttach(buffer, depth, FramebufferAttachType.Depth, FramebufferAttachTextureType.Renderbuffer, 0);
        Rlgl.DisableFramebuffer();
    }

    public int Width { get; }

    public int Height { get; }

    public uint Texture { get; }

    public void Begin()
    {
        Rlgl.EnableFramebuffer(buffer);
        Rlgl.Viewport(0, 0, Width, Height);
    }

    /// <summary>The picture in the computer's own memory, for files and for whoever keeps it.</summary>
    public SKBitmap Read()
    {
        var bitmap = new SKBitmap(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        var pixels = Rlgl.ReadTexturePixels(Texture, Width, Height, PixelFormat.UncompressedR8G8B8A8);
        var row = bitmap.RowBytes;
        // The card counts its rows from the bottom.
        for (var y = 0; y < Height; y++)
            new Span<byte>((byte*)pixels + (Height - 1 - y) * row, row).CopyTo(new Span<byte>((byte*)bitmap.GetPixels() + y * row, row));
        Raylib.MemFree(pixels);
        return bitmap;
    }

    /// <summary>The depth goes with the buffer.</summary>
    public void Dispose()
    {
        Rlgl.UnloadFramebuffer(buffer);
        Rlgl.UnloadTexture(Texture);
    }
}
