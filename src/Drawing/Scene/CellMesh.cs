using Engine;

namespace Drawing;

/// <summary>The models of a plot joined to one mesh for each distance from which it is seen, made when it is first needed.</summary>
/// <param name="joined">Shared by all plots, so that joining keeps its memory.</param>
internal sealed class CellMesh(StillCell cell, MeshBuilder joined) : IDisposable
{
    private readonly List<GpuMesh>?[] shapes = new List<GpuMesh>?[Detail.Levels];
    private int version = cell.Version;

    /// <param name="level">How little of it can be seen: see <see cref="Detail"/>.</param>
    public List<GpuMesh> Get(int level)
    {
        if (version != cell.Version)
        {
            Dispose();
            version = cell.Version;
        }
        return shapes[level] ??= Join(level);
    }

    public void Dispose()
    {
        foreach (var shape in shapes)
            foreach (var piece in shape ?? []) piece.Dispose();
        Array.Clear(shapes);
    }

    private List<GpuMesh> Join(int level)
    {
        var pieces = new List<GpuMesh>();
        // A picture would slip on its corners.
        var grain = cell.Key.Picture is null ? Detail.GrainOf(level) : 0;
        foreach (var model in cell.Models)
        {
            var mesh = level > 0 ? model.Mesh!.Coarse ?? model.Mesh : model.Mesh!;
            if (!joined.HasRoomFor(mesh)) Finish();
            joined.Add(mesh, model.Transform.Matrix, model.Color);
        }
        Finish();
        return pieces;

        void Finish()
        {
            if (grain > 0) joined.Merge(grain);
            if (joined.Indices.Length > 0) pieces.Add(new GpuMesh(joined.Vertices, joined.Indices));
            joined.Clear();
        }
    }
}
