using Engine;

namespace Drawing;

/// <summary>
/// Combines the static models in one area of the world into one mesh for each level of detail. A mesh is created when it is first needed.
/// </summary>
/// <param name="joined">Combines the models. All areas share it, to reuse its memory.</param>
internal sealed class CellMesh(StaticCell cell, MeshBuilder joined) : IDisposable
{
    private readonly List<GpuMesh>?[] shapes = new List<GpuMesh>?[Detail.Levels];
    private bool isThin;

    /// <summary>Where each model's triangles end in the most detailed mesh, and which piece of the mesh contains them.</summary>
    private readonly List<(Model Model, int Piece, int End)> ends = [];
    private int version = cell.Version;

    /// <param name="level">The level of detail, from <see cref="Detail"/>.</param>
    /// <param name="thin">Whether to draw fewer triangles, for computers without a graphics card.</param>
    public List<GpuMesh> Get(int level, bool thin)
    {
        if (version != cell.Version || isThin != thin)
        {
            Dispose();
            (version, isThin) = (cell.Version, thin);
        }
        return shapes[level] ??= Join(level);
    }

    /// <summary>Draws all models except some, in full detail.</summary>
    /// <returns>The number of draw calls.</returns>
    public int DrawWithout(HashSet<Model> left)
    {
        var pieces = Get(0, isThin);
        var (piece, start, end, calls) = (0, 0, 0, 0);
        foreach (var model in ends)
        {
            if (model.Piece != piece) Draw(0, model.Piece);
            if (left.Contains(model.Model)) Draw(model.End, piece);
            else end = model.End;
        }
        Draw(0, piece);
        return calls;

        void Draw(int next, int nextPiece)
        {
            if (end > start)
            {
                pieces[piece].Draw(start..end);
                calls++;
            }
            (piece, start, end) = (nextPiece, next, next);
        }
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
        // Don't merge the vertices of models with a texture, because the texture would be distorted.
        var grain = cell.Key.Picture is null ? Detail.GrainOf(level, isThin) : 0;
        if (level == 0) ends.Clear();
        foreach (var model in cell.Models)
        {
            var mesh = Detail.ShapeOf(model.Mesh!, level, isThin);
            if (!joined.HasRoomFor(mesh)) Finish();
            joined.Add(mesh, model.Transform.Matrix, model.Color);
            if (level == 0) ends.Add((model, pieces.Count, joined.Indices.Length));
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
