using System.IO.Compression;

namespace Engine;

/// <summary>Creates simplified versions of a mesh for machines without a graphics card, which need more time for each triangle.</summary>
public sealed partial class Mesh
{
    /// <summary>The smallest fraction of triangles that a simplified version must save. Otherwise, it isn't worth the memory.</summary>
    private const float LeastGain = 0.2f;

    private readonly Mesh?[] thinned = new Mesh?[Grains.Length];
    private Func<float, Mesh>? thin;
    private byte[] packedThin = [];

    /// <summary>The size of the details that each simplified version leaves out, in units.</summary>
    internal static ReadOnlySpan<float> Grains => [0.017f, 0.029f, 0.05f, 0.085f, 0.145f, 0.25f];

    /// <summary>Returns a simplified version of the mesh.</summary>
    /// <param name="level">Its index in <see cref="Grains"/>.</param>
    internal Mesh Thin(int level)
    {
        if (packedThin.Length > 0) UnpackThin();
        return thinned[level] ??= MakeThin(level);
    }

    private Mesh MakeThin(int level)
    {
        var last = level > 0 ? Thin(level - 1) : Coarse ?? this;
        return thin?.Invoke(Grains[level]) is { } twin && twin.Indices.Length < (1 - LeastGain) * last.Indices.Length ? twin : last;
    }

    /// <summary>Returns the simplified version to use when this mesh is a part of another one.</summary>
    /// <param name="grain">The size of the details that can be left out, in this mesh's own units.</param>
    private Mesh ThinFor(float grain)
    {
        var level = Grains.Length;
        while (level > 0 && Grains[level - 1] > grain * 1.3f) level--;
        return level > 0 ? Thin(level - 1) : Coarse ?? this;
    }

    /// <summary>Packs all simplified versions. They are compressed, because most machines never use them.</summary>
    private byte[] PackThin()
    {
        using var packed = new MemoryStream();
        using (var packing = new DeflateStream(packed, CompressionLevel.SmallestSize))
        {
            var last = Coarse;
            for (var level = 0; level < Grains.Length; level++)
            {
                var twin = Thin(level);
                packing.WriteByte(twin == last ? (byte)0 : (byte)1);
                if (twin != last) packing.Write(twin.PackShape());
                last = twin;
            }
        }
        return packed.ToArray();
    }

    private void UnpackThin()
    {
        using var all = new MemoryStream();
        using (var packed = new DeflateStream(new MemoryStream(packedThin), CompressionMode.Decompress)) packed.CopyTo(all);
        packedThin = [];
        ReadOnlySpan<byte> bytes = all.ToArray();
        var last = Coarse;
        for (var level = 0; level < Grains.Length; level++)
        {
            var isNew = bytes[0] != 0;
            bytes = bytes[1..];
            thinned[level] = last = isNew ? UnpackShape(ref bytes) : last;
        }
    }
}
