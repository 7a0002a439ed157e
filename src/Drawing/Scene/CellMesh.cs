using Engine;

namespace Drawing;

/// <summary>Combines the static models in one area of the world, so that they can be drawn together.</summary>
/// <param name="builder">Combines the models. All areas share it, to reuse its memory.</param>
internal sealed class CellMesh(StaticCell cell, MeshBuilder builder) : IDisposable
{
    private readonly List<GpuMesh>?[] shapes = new List<GpuMesh>?[Detail.LevelCount];
    private bool isReduced;

    /// <summary>Where each model's triangles end in the most detailed mesh, so that individual models can be left out.</summary>
    private readonly List<(Model Model, int Piece, int End)> ends = [];
    private int version = cell.Version;

    /// <summary>Returns the meshes that contain the area's models.</summary>
    /// <param name="level">The level of detail, from <see cref="Detail"/>.</param>
    /// <param name="useFewerTriangles">Whether to draw fewer triangles, for computers without a graphics card.</param>
    public List<GpuMesh> GetMeshes(int level, bool useFewerTriangles)
    {
        if (version != cell.Version || isReduced != useFewerTriangles)
        {
            Dispose();
            (version, isReduced) = (cell.Version, useFewerTriangles);
        }
        return shapes[level] ??= CreateMeshes(level);
    }

    /// <summary>Draws the area in full detail, without the excluded models. Returns the number of draw calls.</summary>
    public int DrawWithoutModels(HashSet<Model> excluded)
    {
        var pieces = GetMeshes(0, isReduced);
        var (piece, start, end, calls) = (0, 0, 0, 0);
        foreach (var model in ends)
        {
            if (model.Piece != piece) Draw(0, model.Piece);
            if (excluded.Contains(model.Model)) Draw(model.End, piece);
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

    private List<GpuMesh> CreateMeshes(int level)
    {
        var pieces = new List<GpuMesh>();
        // Don't merge the vertices of textured models, because that would distort the texture.
        var mergeDistance = cell.Key.Picture is null ? Detail.GetMergeDistance(level, isReduced) : 0;
        if (level == 0) ends.Clear();
        foreach (var model in cell.Models)
        {
            var mesh = Detail.SelectMesh(model.Mesh!, level, isReduced);
            if (!builder.HasRoomFor(mesh)) FinishPiece();
            builder.Add(mesh, model.Transform.Matrix, model.Color);
            if (level == 0) ends.Add((model, pieces.Count, builder.Indices.Length));
        }
        FinishPiece();
        return pieces;

        void FinishPiece()
        {
            if (mergeDistance > 0) builder.MergeVertices(mergeDistance);
            if (builder.Indices.Length > 0) pieces.Add(new GpuMesh(builder.Vertices, builder.Indices));
            builder.Clear();
        }
    }
}
