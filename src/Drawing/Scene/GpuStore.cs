using Engine;
using SkiaSharp;

namespace Drawing;

/// <summary>Meshes and pictures on the graphics card, let go when nobody has drawn them for a while.</summary>
internal sealed unsafe class GpuStore : IDisposable
{
    private const int FramesToKeep = 1200;

    private static readonly Sprite White = new(SKImage.FromPixelCopy(new SKImageInfo(1, 1, SKColorType.Rgba8888), [255, 255, 255, 255]));

    private readonly Dictionary<Mesh, GpuMesh> meshes = [];
    private readonly Dictionary<Sprite, Picture> pictures = [];
    private int frame;

    public GpuMesh Get(Mesh mesh)
    {
        if (!meshes.TryGetValue(mesh, out var known)) meshes[mesh] = known = new GpuMesh(mesh.Vertices, mesh.Indices);
        known.LastUse = frame;
        return known;
    }

    /// <summary>The texture of a picture; plain white for none.</summary>
    public uint Get(Sprite? sprite)
    {
        sprite ??= White;
        if (!pictures.TryGetValue(sprite, out var known)) pictures[sprite] = known = new Picture(Load(sprite.Image));
        known.LastUse = frame;
        return known.Texture;
    }

    /// <summary>Counts a frame; now and then lets go of what is no longer drawn.</summary>
    public void Tend()
    {
        if (++frame % FramesToKeep != 0) return;
        foreach (var (mesh, known) in meshes)
        {
            if (frame - known.LastUse < FramesToKeep) continue;
            known.Dispose();
            meshes.Remove(mesh);
        }
        foreach (var (sprite, known) in pictures)
        {
            if (frame - known.LastUse < FramesToKeep) continue;
            Gl.Delete(Gl.DeleteTextures, known.Texture);
            pictures.Remove(sprite);
        }
    }

    public void Dispose()
    {
        foreach (var known in meshes.Values) known.Dispose();
        foreach (var known in pictures.Values) Gl.Delete(Gl.DeleteTextures, known.Texture);
        meshes.Clear();
        pictures.Clear();
    }

    /// <summary>
    /// Brings a picture to the card, with one of half the size behind the other. They are made here: where the processor draws,
    /// the driver would need a tenth of a second to get ready for it.
    /// </summary>
    private static uint Load(SKImage image)
    {
        var texture = Gl.MakeTexture(Gl.LinearMipmapLinear, Gl.Linear);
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
