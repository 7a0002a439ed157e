using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Where the processor draws, the look for a shadow is a good part of what bare ground costs.</summary>
internal sealed partial class SceneView
{
    /// <summary>The ground and what lies on it; what is smaller is in the shade as a whole or not at all.</summary>
    private const float LargeSize = 8;

    /// <summary>
    /// Drawn first: it covers much of the picture with few triangles, so the drawing threads are busy while the rest is got ready.
    /// </summary>
    public List<SolidRun> Ground { get; } = [];

    /// <summary>Filled by what the sun sees, and asked by cameras.</summary>
    private ShadeGrid? shade;

    /// <summary>How far the eye looks without haze.</summary>
    private float clearTo;

    private void Mark(StaticCell cell)
    {
        foreach (var model in cell.Models)
        {
            model.GetBounds(model.Mesh!, out var center, out var radius);
            shade!.Mark(center, radius);
        }
    }

    /// <summary>What can be left out of drawing something: shadows where none lies, and haze that begins behind it.</summary>
    private SolidPrograms.Kind Without(Vector3 center, float radius, bool hasShade) =>
        (hasShade ? 0 : SolidPrograms.Kind.Open)
            | (Vector3.Distance(Eye, center) + radius < clearTo ? SolidPrograms.Kind.Clear : 0);

    /// <summary>The same for all that isn't as large as the ground.</summary>
    private SolidPrograms.Kind Without(Vector3 center, float radius) =>
        !IsThin || lit is not null ? 0 : Without(center, radius, shade!.Meets(center, radius));

    /// <summary>Adds what is seen of something large in pieces: where no shadow lies, nobody has to look for one.</summary>
    private bool AddTiles(Model model, Mesh shape, float size, in Frustum frustum, InstanceBuffer instances)
    {
        ref readonly var place = ref model.Transform.Matrix;
        if (model.CastsShadow || model.Outline.A > 0 || place.GetDeterminant() < 0) return false;
        var mesh = Tiles.Of(shape);
        var run = new SolidRun(mesh, model.Picture, false, instances.Add(new Instance(model)), 1, size) { CastsShadow = false };
        var (from, to) = (0, 0);
        var without = SolidPrograms.Kind.Open;
        foreach (var (indices, min, max) in mesh.Parts)
        {
            var center = Vector3.Transform((min + max) / 2, place);
            var corner = Vector3.TransformNormal((max - min) / 2, place);
            // What nobody sees costs less than another call.
            if (frustum.Sees(center, corner.Length())
                && Without(center, corner.Length(), shade!.Meets(min, max, place)) is var other && other != without)
            {
                Add();
                (from, without) = (to, other);
            }
            to = indices.End.Value;
        }
        Add();
        return true;

        void Add()
        {
            if (to > from) Ground.Add(run with { Part = from..to, Without = without });
        }
    }
}
