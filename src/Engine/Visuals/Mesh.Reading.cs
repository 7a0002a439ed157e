using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Reads meshes from content files. A mesh consists of solids, such as "box" and "ball". They have the attributes "at", "size", "turn" and
/// "color".
/// </summary>
/// <remarks>"group" contains several solids, and "use" adds another mesh. "count" repeats a solid. Each copy is moved by "step" and rotated
/// by "stepTurn". "around" is the number of sides of a round solid. "bend" curves a ball, in degrees. "round" rounds the edges of a box in
/// units, and "bevel" as a fraction of its size. "creases" sets how dark solids are where they meet, with 1 as the normal value.</remarks>
public sealed partial class Mesh : IAsset<Mesh>, IPackable
{
    private static ReadOnlySpan<byte> Magic => "MESH"u8;

    public static Mesh? Read(AssetFile file)
    {
        if (file.Bytes.Span.StartsWith(Magic)) return Unpack(file.Bytes.Span[Magic.Length..]);
        if (ContentNode.Parse(file) is not { } root) return null;
        // Report mistakes only once, not again for each simplified version of the mesh.
        var silent = new AssetFile(file.Path, file.Bytes, file.Assets, _ => { });
        var mesh = Build(root, file, isCoarse: false, Build(root, silent, isCoarse: true, null));
        mesh.thin = detailSize => Build(root, silent, isCoarse: true, null, detailSize);
        return mesh;
    }

    public byte[] Pack() =>
        Coarse is null ? [.. Magic, .. PackShape()] : [.. Magic, .. PackShape(), .. Coarse.PackShape(), .. PackSimplified()];

    private static Mesh Build(ContentNode root, AssetFile file, bool isCoarse, Mesh? coarse, float detailSize = 0)
    {
        var builder = new MeshBuilder();
        var creases = new AmbientOcclusion();
        try
        {
            var all = new Solid(
                builder, creases, Matrix4x4.Identity, Color.White, Material.Read(root, file, default), isCoarse, detailSize);
            foreach (var node in root.Children) Add(node, all, file, isPart: true);
        }
        catch (InvalidOperationException failure)
        {
            file.ReportError(root, failure.Message);
        }
        creases.Darken(builder.Vertices, root.Read(file, "creases", 1f));
        return builder.Build(coarse);
    }

    private static Mesh Unpack(ReadOnlySpan<byte> bytes)
    {
        var fine = UnpackShape(ref bytes);
        if (bytes.IsEmpty) return fine;
        var mesh = new Mesh(fine.Vertices, fine.Indices, fine.starts) { Coarse = UnpackShape(ref bytes) };
        mesh.packedSimplified = bytes.ToArray();
        return mesh;
    }

    private static Mesh UnpackShape(ref ReadOnlySpan<byte> bytes)
    {
        var corners = BitConverter.ToInt32(bytes) * Marshal.SizeOf<Vertex>();
        var triangles = BitConverter.ToInt32(bytes[4..]) * sizeof(ushort);
        var parts = BitConverter.ToInt32(bytes[8..]) * sizeof(int);
        bytes = bytes[12..];
        var shape = new Mesh(
            MemoryMarshal.Cast<byte, Vertex>(bytes[..corners]).ToArray(),
            MemoryMarshal.Cast<byte, ushort>(bytes.Slice(corners, triangles)).ToArray(),
            MemoryMarshal.Cast<byte, int>(bytes.Slice(corners + triangles, parts)).ToArray());
        bytes = bytes[(corners + triangles + parts)..];
        return shape;
    }

    private byte[] PackShape() =>
    [
        .. BitConverter.GetBytes(Vertices.Length), .. BitConverter.GetBytes(Indices.Length), .. BitConverter.GetBytes(starts.Length),
        .. MemoryMarshal.AsBytes(Vertices.AsSpan()), .. MemoryMarshal.AsBytes(Indices.AsSpan()), .. MemoryMarshal.AsBytes(starts.AsSpan()),
    ];

    /// <param name="isPart">Whether each copy of a repeated solid is a separate part of the mesh.</param>
    private static void Add(ContentNode node, Solid solid, AssetFile file, bool isPart = false)
    {
        var size = node.Read(file, "size", Vector3.One);
        var place = Matrix4x4.CreateScale(size)
            * Matrix4x4.CreateFromQuaternion(node.Read(file, "turn", Quaternion.Identity))
            * Matrix4x4.CreateTranslation(node.Read(file, "at", Vector3.Zero));
        var step = Matrix4x4.CreateTranslation(node.Read(file, "step", Vector3.Zero))
            * Matrix4x4.CreateFromQuaternion(node.Read(file, "stepTurn", Quaternion.Identity));
        solid = solid with { Color = solid.Color * node.Read(file, "color", Color.White),
            Matter = Material.Read(node, file, solid.Matter) };
        for (var left = node.Read(file, "count", 1); left > 0; left--)
        {
            if (isPart) solid.Builder.BeginPart();
            AddSingleSolid(node, solid with { Place = place * solid.Place }, size, file);
            if (node["mirror"] is not null)
            {
                if (isPart) solid.Builder.BeginPart();
                AddSingleSolid(node, solid with { Place = place * Matrix4x4.CreateScale(-1, 1, 1) * solid.Place }, size, file);
            }
            place *= step;
        }
    }

    private static void AddSingleSolid(ContentNode node, Solid solid, Vector3 size, AssetFile file)
    {
        var real = solid.Size;
        var (width, height) = (MathF.Max(real.X, real.Z), node.Name is "disc" or "sheet" ? 0 : real.Y);
        var detailSize = solid.DetailSize;
        if (node.Name is not ("group" or "use" or "plate") && MathF.Max(width, height) < detailSize) return;
        switch (node.Name)
        {
            case "ball":
                var ball = Solids.Ball(GetSideCount(16), GetStepCount(MathF.Max(width, height) / 2, MathF.PI / 2, 2));
                solid.Add(Solids.Bend(ball, real, node.Read(file, "bend", 0f)), 1);
                break;
            case "dome": solid.Add(Solids.Dome(GetSideCount(16)), 1); break;
            case "cylinder": solid.Add(Solids.Cylinder(GetSideCount(16), node.Read(file, "top", 1f), width > 2 * detailSize), 0.5f); break;
            case "cone": solid.Add(Solids.Cylinder(GetSideCount(16), 0, width > 2 * detailSize), 0.5f); break;
            case "capsule":
                solid.Add(Solids.Capsule(node.Read(file, "length", 2f), GetSideCount(14), GetStepCount(width / 2, MathF.PI / 4, 1)), 1);
                break;
            case "ring": AddRing(node.Read(file, "thickness", 0.2f)); break;
            case "disc": AddDisc(); break;
            case "sheet": solid.Add(Solids.Sheet()); break;
            case "box": AddBox(); break;
            case "plate": AddPlate(node, solid, file); break;
            case "group": foreach (var child in node.Children) Add(child, solid, file); break;
            case "use": AddOtherMesh(node, solid, file); break;
            default: file.ReportError(node, $"there is no solid \"{node.Name}\"."); break;
        }

        int GetSideCount(int usual)
        {
            var sides = Math.Max(node.Read(file, "around", usual), 3);
            if (solid.IsCoarse) sides = Math.Min(sides, Math.Max(sides * 2 / 3, 8));
            return Math.Min(sides, GetStepCount(width / 2, MathF.PI, width > 2 * detailSize ? 4 : 3) ?? sides);
        }

        // Returns how many steps an arc needs to look round, or null if no details may be left out.
        int? GetStepCount(float radius, float arc, int least) =>
            detailSize > 0 ? Math.Max((int)MathF.Ceiling(arc * MathF.Sqrt(radius / (3.2f * detailSize))), least) : null;

        void AddRing(float thickness)
        {
            // Use more sides for rings. Otherwise, a pole inside a ring could stick out through it.
            detailSize /= 2;
            solid.Add(Solids.Torus(thickness, GetSideCount(28), GetStepCount(thickness * MathF.Max(width / 2, height) / 2, MathF.PI, 3)),
                1);
        }

        void AddDisc()
        {
            var disc = Solids.Disc(GetSideCount(28), solid.Color, node.Read(file, "rim", solid.Color));
            (solid with { Color = Color.White }).Add(disc);
        }

        void AddBox()
        {
            var bevel = node.Read(file, "bevel", Vector3.Zero) + new Vector3(node.Read(file, "round", 0f))
                / Vector3.Max(Vector3.Abs(size), new Vector3(1e-6f));
            var isSharp = bevel == Vector3.Zero || (bevel * real).Length() < 2 * detailSize;
            solid.Add(isSharp ? Solids.Box() : Solids.RoundedBox(bevel, solid.IsCoarse ? 8 : 16));
        }
    }

    private static void AddPlate(ContentNode node, Solid solid, AssetFile file)
    {
        var points = node.Read(file, "outline", Array.Empty<Vector2>());
        if (points.Length < 3) file.ReportError(node, "a plate needs an outline of three points or more, with \"|\" between them.");
        else solid.Add(Solids.Plate(points, node.Read(file, "depth", 0.1f)));
    }

    private static void AddOtherMesh(ContentNode node, Solid solid, AssetFile file)
    {
        if (file.Assets.Find<Mesh>(node["mesh"] ?? "") is { } other)
            solid.Builder.Add(solid.GetSimplifiedVersion(other), solid.Place, solid.Color);
        else file.ReportError(node, $"there is no mesh \"{node["mesh"]}\".");
    }

    /// <summary>Describes how to add the solids of an element to a mesh.</summary>
    /// <param name="DetailSize">The size below which details can be left out, in units. If it is 0, nothing is left out.</param>
    private readonly record struct Solid(
        MeshBuilder Builder, AmbientOcclusion Creases, Matrix4x4 Place, Color Color, Material Matter, bool IsCoarse, float DetailSize)
    {
        /// <summary>The size of the solid in the mesh, along each of its own axes.</summary>
        public Vector3 Size => new(
            new Vector3(Place.M11, Place.M12, Place.M13).Length(),
            new Vector3(Place.M21, Place.M22, Place.M23).Length(),
            new Vector3(Place.M31, Place.M32, Place.M33).Length());

        public Mesh GetSimplifiedVersion(Mesh mesh) =>
            DetailSize > 0 ? mesh.GetSimplifiedForDetailSize(DetailSize / MathF.Max(Size.X, Size.Y)) : IsCoarse
                ? mesh.Coarse ?? mesh : mesh;

        /// <param name="shadowStrength">How dark other solids' shadows are on this one.</param>
        public void Add(Mesh mesh, float shadowStrength = 0)
        {
            var first = Builder.Vertices.Length;
            Builder.Add(mesh, Place, Color);
            Creases.AddPart(mesh, Place, first..Builder.Vertices.Length, shadowStrength);
            Matter.ApplyTo(Builder.Vertices[first..], Place.Translation);
        }
    }
}
