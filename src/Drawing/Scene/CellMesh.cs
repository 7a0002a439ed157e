using Engine;

namespace Drawing;

/// <summary>The models of a plot joined to one mesh, fine and coarse, each made when it is first seen that way.</summary>
/// <param name="joined">Shared by all plots, so that joining keeps its memory.</param>
internal sealed class CellMesh(StillCell cell, MeshBuilder joined) : IDisposable
{
    private List<GpuMesh>? fine;
    private List<GpuMesh>? coarse;
    private int version = cell.Version;

    public List<GpuMesh> Get(bool isCoarse)
    {
        if (version != cell.Version)
        {
            Dispose();
            version = cell.Version;
        }
        return isCoarse ? coarse ??= Join(true) : fine ??= Join(false);
    }

    public void Dispose()
    {
        foreach (var piece in fine ?? []) piece.Dispose();
        foreach (var piece in coarse ?? []) piece.Dispose();
        fine = coarse = null;
    }

    private List<GpuMesh> Join(bool isCoarse)
    {
        var pieces = new List<GpuMesh>();
        foreach (var model in cell.Models)
        {
            var mesh = isCoarse ? model.Mesh!.Coarse ?? model.Mesh : model.Mesh!;
            if (!joined.HasRoomFor(mesh)) Finish();
            joined.Add(mesh, model.Transform.Matrix, model.Color);
        }
        Finish();
        return pieces;

        void Finish()
        {
            if (joined.Indices.Length > 0) pieces.Add(new GpuMesh(joined.Vertices, joined.Indices));
            joined.Clear();
        }
    }
}
