using System.Numerics;

namespace Engine;

public sealed partial class Visuals
{
    // How far above or below a person's feet the ground can be, in units.
    private const float Sole = 0.3f;

    /// <summary>Returns the visible colour of the ground under a person's feet, or null if there is no ground.</summary>
    /// <param name="person">The person standing there, whose own body doesn't count as ground.</param>
    public Color? FindGroundColor(Vector3 feet, SceneObject person)
    {
        Color? found = null;
        var highest = feet.Y - Sole;
        foreach (var group in Groups) Search(group.Models);
        foreach (var cell in Cells)
            if (Covers(cell.Center, cell.Radius)) Search(cell.Models);
        Search(Blended);
        return found;

        static bool IsPartOf(SceneObject? thing, SceneObject whole)
        {
            while (thing is not null && thing != whole) thing = thing.Parent;
            return thing is not null;
        }

        bool Covers(Vector3 center, float radius)
        {
            var offset = center - feet;
            return offset.X * offset.X + offset.Z * offset.Z <= radius * radius && offset.Y - radius <= Sole && offset.Y + radius >= -Sole;
        }

        void Search(List<Model> models)
        {
            foreach (var model in models)
            {
                if (model.Mesh is not { } mesh) continue;
                model.GetBounds(mesh, out var center, out var radius);
                if (!Covers(center, radius) || IsPartOf(model.Object, person)) continue;
                if (mesh.FindGroundColor(feet, model.Transform.Matrix, highest, feet.Y + Sole, out var height) is not { } color) continue;
                highest = height;
                found = color * model.Color;
            }
        }
    }
}
