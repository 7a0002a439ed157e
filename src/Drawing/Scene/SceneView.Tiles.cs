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

    private void Mark(StillCell cell)
    {
        foreach (var model in cell.Models)
        {
            model.GetBounds(model.Mesh!, out var center, out var radius);
            shade!.Mark(center, radius);
        }
    }

    /// <summary>Adds what is seen of something large in pieces: where no shadow lies, nobody has to look for one.</summary>
    private bool AddTiles(Model model, Mesh shape, float size, in Frustum frustum, InstanceBuffer instances)
    {
        ref readonly var place = ref model.Transform.Matrix;
        if (model.CastsShadow || model.Outline.A > 0 || place.GetDeterminant() < 0) return false;
        var mesh = Tiles.Of(shape);
        var run = new SolidRun(mesh, model.Picture, false, instances.Add(new Instance(model)), 1, size) { CastsShadow = false };
        var (from, to) = (0, 0);
        var isOpen = true;
        foreach (var (indices, min, max) in mesh.Parts)
        {
            var center = Vector3.Transform((min + max) / 2, place);
            var corner = Vector3.TransformNormal((max - min) / 2, place);
            // What nobody sees costs less than another call.
            if (frustum.Sees(center, corner.Length()) && shade!.Meets(min, max, place) == isOpen)
            {
                Add();
                (from, isOpen) = (to, !isOpen);
            }
            to = indices.End.Value;
        }
        Add();
        return true;

        void Add()
        {
            if (to > from) Ground.Add(run with { Part = from..to, IsOpen = isOpen });
        }
    }
}
