using System.Numerics;

namespace Engine;

/// <summary>
/// The material of a solid, such as leaves or water. In mesh files, an attribute with one of the words below sets it for an element and
/// everything in it.
/// </summary>
/// <param name="Word">"wind" makes leaves sway, by this fraction of their height. "ground" varies the colour from place to place, by this
/// amount. "lamp" shines by itself, and is this many times as bright as its colour. "water" has its shore at this distance from its middle.
/// "soft" is for faces, which get this fraction of the sunlight even in the shade.</param>
internal readonly record struct Material(string Word, float Value)
{
    /// <summary>
    /// The number by which shaders recognise ground. The numbers of the materials are 10 apart, and the material's value is added to them.
    /// </summary>
    public const float Ground = 10;

    private static readonly string[] Words = ["wind", "ground", "lamp", "water", "soft"];

    /// <summary>Returns the material of an element, or that of the element around it if it has none of its own.</summary>
    public static Material Read(ContentNode node, AssetFile file, Material parentMaterial)
    {
        foreach (var word in Words)
            if (node[word] is not null) return new Material(word, node.Read(file, word, 0f));
        return parentMaterial;
    }

    public void ApplyTo(Span<Vertex> vertices, Vector3 center)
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
                _ => vertex with { Matter = 30, Uv = new Vector2(GetHorizontalDistance(center, vertex.Position) - Value, 0) },
            };
        }
    }

    private static float GetHorizontalDistance(Vector3 middle, Vector3 place) =>
        new Vector2(place.X - middle.X, place.Z - middle.Z).Length();
}
