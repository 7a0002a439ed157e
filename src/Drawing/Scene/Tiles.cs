/*
 * Reorders a mesh's triangles by the 5-unit square in X and Z that holds their middle, and caches
 * the result for each source mesh.
 */
using System.Runtime.CompilerServices;
using Engine;

namespace Drawing;

/// <summary>Splits large meshes such as the ground into square tiles, so that each tile can be drawn separately.</summary>
internal static class Tiles
{
    private const float Size = 5;

    private static readonly ConditionalWeakTable<Mesh, Mesh> TiledMeshes = [];

    public static Mesh GetTiledMesh(Mesh mesh) => TiledMeshes.GetValue(mesh, CreateTiledMesh);

    private static Mesh CreateTiledMesh(Mesh mesh)
    {
        var triangles = mesh.Indices.Chunk(3).GroupBy(corners =>
        {
            var middle = (mesh.Vertices[corners[0]].Position + mesh.Vertices[corners[1]].Position + mesh.Vertices[corners[2]].Position) / 3;
            // Rounding down keeps negative squares apart: a middle at X = -2 belongs to column -1,
            // while a plain cast would put it in column 0.
            return ((int)MathF.Floor(middle.Z / Size), (int)MathF.Floor(middle.X / Size));
        }).OrderBy(tile => tile.Key).Select(tile => tile.SelectMany(corners => corners).ToArray()).ToArray();
        // Tiles with 6, 3 and 9 indices start at 0, 6 and 9.
        var starts = new int[triangles.Length];
        for (var i = 1; i < starts.Length; i++) starts[i] = starts[i - 1] + triangles[i - 1].Length;
        return new Mesh(mesh.Vertices, [.. triangles.SelectMany(tile => tile)], starts);
    }
}
