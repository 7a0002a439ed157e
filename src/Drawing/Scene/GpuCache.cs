using Engine;
using SkiaSharp;

namespace Drawing;

/// <summary>Keeps meshes and textures on the graphics card, and deletes them when they haven't been drawn for a while.</summary>
internal sealed unsafe class GpuCache : IDisposable
{
    private const int FramesToKeep = 1200;

    private static readonly Sprite White = new(SKImage.FromPixelCopy(new SKImageInfo(1, 1, SKColorType.Rgba8888), [255, 255, 255, 255]));

    private readonly Dictionary<Mesh, GpuMesh> meshes = [];
    private readonly Dictionary<Sprite, Picture> pictures = [];
    private int frame;

    public GpuMesh GetOrUpload(Mesh mesh)
    {
        if (!meshes.TryGetValue(mesh, out var cached)) meshes[mesh] = cached = new GpuMesh(mesh.Vertices, mesh.Indices);
        cached.LastUse = frame;
        return cached;
    }

    /// <summary>Returns the texture for a picture, or a plain white one if the picture is null.</summary>
    public uint GetOrUpload(Sprite? sprite)
    {
        sprite ??= White;
        if (!pictures.TryGetValue(sprite, out var cached)) pictures[sprite] = cached = new Picture(CreateTexture(sprite.Image));
        cached.LastUse = frame;
        return cached.Texture;
    }

    /// <summary>Must be called once per frame. Every 1,200 frames, it deletes the meshes and textures that are no longer drawn.</summary>
    public void DeleteUnusedRegularly()
    {
        if (++frame % FramesToKeep != 0) return;
        foreach (var (mesh, cached) in meshes)
        {
            if (frame - cached.LastUse < FramesToKeep) continue;
            cached.Dispose();
            meshes.Remove(mesh);
        }
        foreach (var (sprite, cached) in pictures)
        {
            if (frame - cached.LastUse < FramesToKeep) continue;
            Gl.DeleteObject(Gl.DeleteTextures, cached.Texture);
            pictures.Remove(sprite);
        }
    }

    public void Dispose()
    {
        foreach (var known in meshes.Values) known.Dispose();
        foreach (var known in pictures.Values) Gl.DeleteObject(Gl.DeleteTextures, known.Texture);
        meshes.Clear();
        pictures.Clear();
    }

    /// <summary>
    /// Creates a texture with smaller versions for distant objects. The driver could create these itself, but that is slow without a
    /// graphics card.
    /// </summary>
    private static uint CreateTexture(SKImage image)
    {
        var texture = Gl.CreateTexture(Gl.LinearMipmapLinear, Gl.Linear);
        var picture = new SKBitmap(new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        image.ReadPixels(picture.Info, picture.GetPixels(), picture.RowBytes, 0, 0);
        for (var level = 0; ; level++)
        {
            var (width, height) = (picture.Width, picture.Height);
            Gl.TexImage2D(
                Gl.Texture2D, level, Gl.Rgba8, width, height, 0, Gl.Rgba, Gl.UnsignedByte, (void*)picture.GetPixels());
            using var drawn = picture;
            if (width == 1 && height == 1) return texture;
            picture = picture.Resize(
                picture.Info.WithSize(Math.Max(width / 2, 1), Math.Max(height / 2, 1)), new SKSamplingOptions(SKFilterMode.Linear));
        }
    }

    private sealed class Picture(uint texture)
    {
        public uint Texture => texture;

        public int LastUse { get; set; }
    }
}
