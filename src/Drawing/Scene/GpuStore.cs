using Engine;
using Raylib_cs;
using SkiaSharp;

namespace Drawing;

/// <summary>Meshes and pictures on the graphics card, let go when nobody has drawn them for a while.</summary>
internal sealed unsafe class GpuStore : IDisposable
{
    private const int FramesToKeep = 1200;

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
        if (sprite is null) return Rlgl.GetTextureIdDefault();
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
            Rlgl.UnloadTexture(known.Texture);
            pictures.Remove(sprite);
        }
    }

    public void Dispose()
    {
        foreach (var known in meshes.Values) known.Dispose();
        foreach (var known in pictures.Values) Rlgl.UnloadTexture(known.Texture);
        meshes.Clear();
        pictures.Clear();
    }

    private static uint Load(SKImage image)
    {
        var info = new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var pixels = new SKBitmap(info);
        image.ReadPixels(info, pixels.GetPixels(), info.RowBytes, 0, 0);
        var texture = Rlgl.LoadTexture((void*)pixels.GetPixels(), info.Width, info.Height, PixelFormat.UncompressedR8G8B8A8, 1);
        int levels;
        Rlgl.GenTextureMipmaps(texture, info.Width, info.Height, PixelFormat.UncompressedR8G8B8A8, &levels);
        Rlgl.TextureParameters(texture, MinFilter, LinearBetweenLevels);
        Rlgl.TextureParameters(texture, MagFilter, Linear);
        return texture;
    }

    private const int MinFilter = 0x2801;
    private const int MagFilter = 0x2800;
    private const int Linear = 0x2601;
    private const int LinearBetweenLevels = 0x2703;

    private sealed class Picture(uint texture)
    {
        public uint Texture => texture;

        public int LastUse { get; set; }
    }
}
