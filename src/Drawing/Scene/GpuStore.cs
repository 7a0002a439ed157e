using System.Numerics;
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

    /// <summary>
    /// Brings a picture to the card, with one of half the size behind the other. They are made here: where the processor draws,
    /// the driver would need a tenth of a second to get ready for it.
    /// </summary>
    private static uint Load(SKImage image)
    {
        var levels = 1 + BitOperations.Log2((uint)Math.Max(image.Width, image.Height));
        var infos = new SKImageInfo[levels];
        for (var i = 0; i < levels; i++)
        {
            infos[i] = new SKImageInfo(
                Math.Max(image.Width >> i, 1), Math.Max(image.Height >> i, 1), SKColorType.Rgba8888, SKAlphaType.Premul);
        }
        var pixels = new byte[infos.Sum(info => info.BytesSize)];
        uint texture;
        fixed (byte* first = pixels)
        {
            image.ReadPixels(infos[0], (nint)first, infos[0].RowBytes, 0, 0);
            var at = first;
            for (var i = 1; i < levels; i++)
            {
                using var from = new SKPixmap(infos[i - 1], (nint)at);
                at += infos[i - 1].BytesSize;
                using var to = new SKPixmap(infos[i], (nint)at);
                from.ScalePixels(to, new SKSamplingOptions(SKFilterMode.Linear));
            }
            texture = Rlgl.LoadTexture(first, image.Width, image.Height, PixelFormat.UncompressedR8G8B8A8, levels);
        }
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
