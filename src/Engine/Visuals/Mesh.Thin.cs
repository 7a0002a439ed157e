using System.IO.Compression;

namespace Engine;

/// <summary>Creates simplified versions of a mesh. They save time on machines without a graphics card.</summary>
public sealed partial class Mesh
{
    /// <summary>The smallest fraction of triangles that a simplified version must save to be worth its memory.</summary>
    private const float MinSavedFraction = 0.2f;

    private readonly Mesh?[] simplifiedMeshes = new Mesh?[DetailSizes.Length];
    private Func<float, Mesh>? thin;
    private byte[] packedSimplified = [];

    /// <summary>The size of the details that each simplified version leaves out, in units.</summary>
    internal static ReadOnlySpan<float> DetailSizes => [0.017f, 0.029f, 0.05f, 0.085f, 0.145f, 0.25f];

    /// <summary>Returns a simplified version of the mesh.</summary>
    /// <param name="level">Its index in <see cref="DetailSizes"/>.</param>
    internal Mesh GetSimplified(int level)
    {
        if (packedSimplified.Length > 0) UnpackSimplified();
        return simplifiedMeshes[level] ??= CreateSimplified(level);
    }

    private Mesh CreateSimplified(int level)
    {
        var last = level > 0 ? GetSimplified(level - 1) : Coarse ?? this;
        return thin?.Invoke(DetailSizes[level]) is { } twin && twin.Indices.Length < (1 - MinSavedFraction) * last.Indices.Length
            ? twin : last;
    }

    /// <summary>Returns the mesh without details up to a certain size, for use as part of another mesh.</summary>
    /// <param name="detailSize">The size of these details, in this mesh's own units.</param>
    private Mesh GetSimplifiedForDetailSize(float detailSize)
    {
        var level = DetailSizes.Length;
        while (level > 0 && DetailSizes[level - 1] > detailSize * 1.3f) level--;
        return level > 0 ? GetSimplified(level - 1) : Coarse ?? this;
    }

    /// <summary>Packs all simplified versions. They are compressed, because most machines never use them.</summary>
    private byte[] PackSimplified()
    {
        using var packed = new MemoryStream();
        using (var packing = new DeflateStream(packed, CompressionLevel.SmallestSize))
        {
            var last = Coarse;
            for (var level = 0; level < DetailSizes.Length; level++)
            {
                var twin = GetSimplified(level);
                packing.WriteByte(twin == last ? (byte)0 : (byte)1);
                if (twin != last) packing.Write(twin.PackShape());
                last = twin;
            }
        }
        return packed.ToArray();
    }

    private void UnpackSimplified()
    {
        using var all = new MemoryStream();
        using (var packed = new DeflateStream(new MemoryStream(packedSimplified), CompressionMode.Decompress)) packed.CopyTo(all);
        packedSimplified = [];
        ReadOnlySpan<byte> bytes = all.ToArray();
        var last = Coarse;
        for (var level = 0; level < DetailSizes.Length; level++)
        {
            var isNew = bytes[0] != 0;
            bytes = bytes[1..];
            simplifiedMeshes[level] = last = isNew ? UnpackShape(ref bytes) : last;
        }
    }
}
