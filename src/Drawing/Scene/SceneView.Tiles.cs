using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>
/// Splits the ground into tiles, so that shadows are calculated only for tiles that have any. This saves time without a graphics card.
/// </summary>
internal sealed partial class SceneView
{
    /// <summary>
    /// Objects with a larger radius, such as the ground, are split into tiles. Each tile is checked for shadows separately.
    /// </summary>
    private const float MinTiledRadius = 8;

    /// <summary>Tiles of the ground and other large objects. They are drawn first, so that the driver can start early.</summary>
    public List<SolidRun> Ground { get; } = [];

    /// <summary>The grid that records where there are shadows.</summary>
    private ShadowGrid? shade;

    /// <summary>The distance at which haze begins.</summary>
    private float hazeStart;

    private void MarkShadows(StaticCell cell)
    {
        foreach (var model in cell.Models)
        {
            model.GetBounds(model.Mesh!, out var center, out var radius);
            shade!.AddShadow(center, radius);
        }
    }

    /// <summary>
    /// Returns which effects aren't needed for an object: shadows if it is in the sun, and haze if it is near the camera.
    /// </summary>
    private SolidPrograms.Kind FindUnneededEffects(Vector3 center, float radius, bool mayHaveShadow) =>
        (mayHaveShadow ? 0 : SolidPrograms.Kind.Open)
            | (Vector3.Distance(Eye, center) + radius < hazeStart ? SolidPrograms.Kind.Clear : 0);

    /// <summary>Returns which effects aren't needed for an object that isn't split into tiles.</summary>
    private SolidPrograms.Kind FindUnneededEffects(Vector3 center, float radius) =>
        !IsReduced || lit is not null ? 0 : FindUnneededEffects(center, radius, shade!.MayHaveShadow(center, radius));

    /// <summary>
    /// Splits a large object into tiles, so that shadows are calculated only for tiles that have any. Returns whether this was possible.
    /// </summary>
    private bool TryAddTiles(Model model, Mesh wholeMesh, float size, in Frustum frustum, InstanceBuffer instances)
    {
        ref readonly var place = ref model.Transform.Matrix;
        if (model.CastsShadow || model.Outline.A > 0 || place.GetDeterminant() < 0) return false;
        var tiles = Tiles.GetTiledMesh(wholeMesh);
        var run = new SolidRun(tiles, model.Picture, false, instances.Add(new Instance(model)), 1, size) { CastsShadow = false };
        var (from, to) = (0, 0);
        var without = SolidPrograms.Kind.Open;
        foreach (var (indices, min, max) in tiles.Parts)
        {
            var center = Vector3.Transform((min + max) / 2, place);
            var corner = Vector3.TransformNormal((max - min) / 2, place);
            // Draw invisible tiles between visible ones too, because that is faster than a second draw call.
            if (frustum.IsInView(center, corner.Length())
                && FindUnneededEffects(center, corner.Length(), shade!.MayHaveShadow(min, max, place)) is var unneeded
                    && unneeded != without)
            {
                AddRun();
                (from, without) = (to, unneeded);
            }
            to = indices.End.Value;
        }
        AddRun();
        return true;

        void AddRun()
        {
            if (to > from) Ground.Add(run with { Part = from..to, UnneededEffects = without });
        }
    }
}
