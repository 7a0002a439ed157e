using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Meshes are written as solids: "ball", "dome", "cylinder", "cone", "capsule", "ring", "disc", "box" and "plate", each
/// with "at", "size", "turn" and "color"; "group" places several at once; "count" with "step" or "stepTurn" repeats;
/// "use" takes in another mesh.
/// </summary>
public sealed partial class Mesh : IAsset<Mesh>, IPackable
{
    private static ReadOnlySpan<byte> Magic => "MESH"u8;

    public static Mesh? Read(AssetFile file)
    {
        if (file.Bytes.Span.StartsWith(Magic)) return Unpack(file.Bytes.Span[Magic.Length..]);
        if (ContentNode.Parse(file) is not { } root) return null;
        var builder = new MeshBuilder();
        try
        {
            foreach (var node in root.Children) Add(node, builder, Matrix4x4.Identity, Color.White, file);
        }
        catch (InvalidOperationException failure)
        {
            file.Error(root, failure.Message);
        }
        return builder.Build();
    }

    public byte[] Pack() =>
        [.. Magic, .. BitConverter.GetBytes(Vertices.Length), .. MemoryMarshal.AsBytes(Vertices.AsSpan()), .. MemoryMarshal.AsBytes(Indices.AsSpan())];

    private static Mesh Unpack(ReadOnlySpan<byte> bytes)
    {
        var length = BitConverter.ToInt32(bytes) * Marshal.SizeOf<Vertex>();
        return new Mesh(MemoryMarshal.Cast<byte, Vertex>(bytes.Slice(4, length)).ToArray(), MemoryMarshal.Cast<byte, ushort>(bytes[(4 + length)..]).ToArray());
    }

    private static void Add(ContentNode node, MeshBuilder builder, Matrix4x4 parent, Color color, AssetFile file)
    {
        color *= node.Read(file, "color", Color.White);
        var place = Matrix4x4.CreateScale(node.Read(file, "size", Vector3.One))
            * Matrix4x4.CreateFromQuaternion(node.Read(file, "turn", Quaternion.Identity))
            * Matrix4x4.CreateTranslation(node.Read(file, "at", Vector3.Zero));
        var step = Matrix4x4.CreateTranslation(node.Read(file, "step", Vector3.Zero))
            * Matrix4x4.CreateFromQuaternion(node.Read(file, "stepTurn", Quaternion.Identity));
        for (var left = node.Read(file, "count", 1); left > 0; left--)
        {
            AddOnce(node, builder, place * parent, color, file);
            if (node["mirror"] is not null) AddOnce(node, builder, place * Matrix4x4.CreateScale(-1, 1, 1) * parent, color, file);
            place *= step;
        }
    }

    private static void AddOnce(ContentNode node, MeshBuilder builder, Matrix4x4 place, Color color, AssetFile file)
    {
        builder.Place = place;
        builder.Color = color;
        var around = node.Read(file, "around", 14);
        switch (node.Name)
        {
            case "ball": builder.Ball(around, Math.Max(5, around * 2 / 3)); break;
            case "dome": builder.Dome(around); break;
            case "cylinder": builder.Cylinder(around, node.Read(file, "top", 1f)); break;
            case "cone": builder.Cylinder(around, 0); break;
            case "capsule": builder.Capsule(node.Read(file, "length", 2f), around); break;
            case "ring": builder.Torus(node.Read(file, "thickness", 0.2f), node.Read(file, "around", 28), node.Read(file, "rings", 8)); break;
            case "disc": builder.Disc(node.Read(file, "around", 24)); break;
            case "box": builder.Box(node.Read(file, "bevel", Vector3.Zero)); break;
            case "plate": AddPlate(node, builder, file); break;
            case "group": foreach (var child in node.Children) Add(child, builder, place, color, file); break;
            case "use": AddOther(node, builder, file); break;
            default: file.Error(node, $"there is no solid \"{node.Name}\"."); break;
        }
    }

    private static void AddPlate(ContentNode node, MeshBuilder builder, AssetFile file)
    {
        var points = node.Read(file, "outline", Array.Empty<Vector2>());
        if (points.Length < 3) file.Error(node, "a plate needs an outline of three points or more, with \"|\" between them.");
        else builder.Plate(points, node.Read(file, "depth", 0.1f));
    }

    private static void AddOther(ContentNode node, MeshBuilder builder, AssetFile file)
    {
        if (file.Assets.Find<Mesh>(node["mesh"] ?? "") is { } other) builder.Add(other);
        else file.Error(node, $"there is no mesh \"{node["mesh"]}\".");
    }
}
