using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>The meshes of the workbench, each with a coarse twin.</summary>
internal sealed class Shapes
{
    public Mesh Ball { get; } = Both(Solids.Ball);

    public Mesh Cylinder { get; } = Both(sides => Solids.Cylinder(sides));

    public Mesh Box { get; } = Solids.Box();

    public Mesh Disc { get; } = Both(sides => Solids.Disc(sides * 2));

    /// <summary>Joins solids of many colours to one mesh.</summary>
    public static Mesh Join(Action<MeshBuilder, int> build)
    {
        var fine = new MeshBuilder();
        var coarse = new MeshBuilder();
        build(fine, 20);
        build(coarse, Solids.Coarse);
        return fine.Build(coarse.Build());
    }

    public static Matrix4x4 At(Vector3 place, Vector3 size, Vector3 angles = default) =>
        Matrix4x4.CreateScale(size) * Matrix4x4.CreateFromQuaternion(Angle.ToRotation(angles)) * Matrix4x4.CreateTranslation(place);

    public static Color Rgb(uint value) => new((value >> 16 & 255) / 255f, (value >> 8 & 255) / 255f, (value & 255) / 255f);

    private static Mesh Both(Func<int, Mesh> make)
    {
        var fine = make(20);
        return new Mesh(fine.Vertices, fine.Indices) { Coarse = make(Solids.Coarse) };
    }
}
