using System.Numerics;

namespace Engine;

public sealed partial class Visuals
{
    // Somebody stands on what lies this little above or below their feet.
    private const float Sole = 0.3f;

    /// <summary>The colour of the ground under somebody's feet, as it is drawn; none where nothing lies there.</summary>
    /// <param name="walker">Whatever belongs to them is no ground.</param>
    public Color? FindGround(Vector3 feet, SceneObject walker)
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
            var way = center - feet;
            return way.X * way.X + way.Z * way.Z <= radius * radius && way.Y - radius <= Sole && way.Y + radius >= -Sole;
        }

        void Search(List<Model> models)
        {
            foreach (var model in models)
            {
                if (model.Mesh is not { } mesh) continue;
                model.GetBounds(mesh, out var center, out var radius);
                if (!Covers(center, radius) || IsPartOf(model.Object, walker)) continue;
                if (mesh.FindTop(feet, model.Transform.Matrix, highest, feet.Y + Sole, out var height) is not { } color) continue;
                highest = height;
                found = color * model.Color;
            }
        }
    }
}
