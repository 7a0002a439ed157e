using System.Numerics;

namespace Engine;

/// <summary>
/// The material of a solid in a mesh, such as leaves or water. Solids in a group have the group's material, unless they have their own.
/// </summary>
/// <param name="Word">"wind" for swaying leaves, "ground", "lamp" for things that shine, "water", or "soft" for faces.</param>
/// <param name="Value">How strongly leaves sway, ground varies in colour, lamps shine, or faces are lit in the shade. For water, it is the
/// distance from the centre to the shore.</param>
internal readonly record struct Material(string Word, float Value)
{
    /// <summary>The number for ground in <see cref="Vertex.Matter"/>, to which the material's own value is added.</summary>
    public const float Ground = 10;

    private static readonly string[] Words = ["wind", "ground", "lamp", "water", "soft"];

    /// <summary>Returns the material of an element, or that of its parent element if it has none of its own.</summary>
    public static Material Read(ContentNode node, AssetFile file, Material parentMaterial)
    {
        foreach (var word in Words)
            if (node[word] is not null) return new Material(word, node.Read(file, word, 0f));
        return parentMaterial;
    }

    public void ApplyTo(Span<Vertex> vertices, Vector3 solidCenter)
    {
        if (Word is null) return;
        foreach (ref var vertex in vertices)
        {
            vertex = Word switch
            {
                "wind" => vertex with { Matter = Math.Clamp(Value * vertex.Position.Y, 0, 1) },
                "ground" => vertex with { Matter = Ground + Value },
                "lamp" => vertex with { Matter = 20 + Value },
                "soft" => vertex with { Matter = -10 + Value },
                _ => vertex with { Matter = 30, Uv = new Vector2(GetHorizontalDistance(solidCenter, vertex.Position) - Value, 0) },
            };
        }
    }

    private static float GetHorizontalDistance(Vector3 middle, Vector3 place) =>
        new Vector2(place.X - middle.X, place.Z - middle.Z).Length();
}
