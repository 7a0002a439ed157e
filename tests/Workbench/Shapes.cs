/*
 * Supplies the demo's shared meshes and the helpers that place them. CreateMesh runs one recipe at
 * two levels of detail, with CreateMatrix and ToColor positioning and colouring its solids.
 * AddObject makes a plain group, and AddModel builds on it to show a mesh.
 */
using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>The meshes of this demo, and methods that add them to the scene.</summary>
internal sealed class Shapes
{
    /// <summary>
    /// One cube serves all instances, while the other meshes are built anew for each Shapes object,
    /// so pass one instance around.
    /// </summary>
    private static readonly Mesh Cube = Solids.Box();

    public Mesh Ball { get; } = CreateMesh((mesh, sides) => mesh.Add(Solids.Ball(sides), Matrix4x4.Identity, Color.White));

    public Mesh Cylinder { get; } = CreateMesh((mesh, sides) => mesh.Add(Solids.Cylinder(sides), Matrix4x4.Identity, Color.White));

    public Mesh Box => Cube;

    public Mesh Head { get; } = CreateMesh((mesh, sides) =>
    {
        mesh.Add(Solids.Ball(sides), CreateMatrix(new Vector3(0, 1.45f, 0), new Vector3(0.82f, 0.78f, 0.78f)), ToColor(0xffdcc2));
        foreach (var side in new[] { -0.15f, 0.15f })
            mesh.Add(Solids.Ball(8), CreateMatrix(new Vector3(side, 1.45f, 0.36f), new Vector3(0.09f, 0.13f, 0.06f)), ToColor(0x2a2a35));
    });

    /// <summary>Creates a mesh from solids of different colours, and a simplified version of it for long distances.</summary>
    public static Mesh CreateMesh(Action<MeshBuilder, int> addSolids)
    {
        // The recipe runs twice, so it must give the same result each time apart from the number
        // of sides.
        var fine = new MeshBuilder();
        var coarse = new MeshBuilder();
        addSolids(fine, 20);
        addSolids(coarse, Solids.Coarse);
        return fine.Build(coarse.Build());
    }

    /// <summary>
    /// With row vectors the leftmost matrix applies first: scale, then rotate, then move. Another
    /// order would skew the solid or swing it around the origin.
    /// </summary>
    public static Matrix4x4 CreateMatrix(Vector3 position, Vector3 size, Vector3 angles = default) =>
        Matrix4x4.CreateScale(size) * Matrix4x4.CreateFromQuaternion(Angle.ToRotation(angles)) * Matrix4x4.CreateTranslation(position);

    /// <summary>
    /// Shifts bind tighter than &amp;, so 0xffc94d gives 255, 201 and 77, or about 1, 0.79 and 0.3.
    /// </summary>
    public static Color ToColor(uint rgb) => new((rgb >> 16 & 255) / 255f, (rgb >> 8 & 255) / 255f, (rgb & 255) / 255f);

    public static SceneObject AddObject(string name, SceneObject parent, Vector3 position = default)
    {
        var thing = new SceneObject(name);
        thing.SetParent(parent);
        thing.Transform.LocalPosition = position;
        return thing;
    }

    public static SceneObject AddModel(string name, SceneObject parent, Mesh mesh, uint color, Vector3 position, Vector3 size)
    {
        var thing = AddObject(name, parent, position);
        thing.Transform.LocalScale = size;
        var model = thing.Add<Model>();
        model.Color = ToColor(color);
        model.Mesh = mesh;
        return thing;
    }
}
