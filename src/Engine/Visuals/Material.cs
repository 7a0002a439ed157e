using System.Numerics;

namespace Engine;

/// <summary>
/// What a solid is made of, beside its colour. Mesh files say it with one of these words, for a solid or all below an
/// element.
/// </summary>
/// <param name="Word">
/// "wind": leaves, whose corners sway by this share of their height. "ground": its colour varies so much from place to place.
/// "lamp": shines by itself, so many times as bright as its colour. "water": has its shore so far from the solid's middle.
/// "soft": gets this share of the sun's light in the shade, too, as faces do that are to be seen.
/// </param>
internal readonly record struct Material(string Word, float Value)
{
    /// <summary>The number of ground. The words follow one another by ten, with the value on top; the shaders know them too.</summary>
    public const float Ground = 10;

    private static readonly string[] Words = ["wind", "ground", "lamp", "water", "soft"];

    /// <summary>An element's own matter, or that of what is around it.</summary>
    public static Material Read(ContentNode node, AssetFile file, Material around)
    {
        foreach (var word in Words)
            if (node[word] is not null) return new Material(word, node.Read(file, word, 0f));
        return around;
    }

    public void PaintOn(Span<Vertex> corners, Vector3 middle)
    {
        if (Word is null) return;
        foreach (ref var corner in corners)
        {
            corner = Word switch
            {
                "wind" => corner with { Matter = Math.Clamp(Value * corner.Position.Y, 0, 1) },
                "ground" => corner with { Matter = Ground + Value },
                "lamp" => corner with { Matter = 20 + Value },
                "soft" => corner with { Matter = -10 + Value },
                _ => corner with { Matter = 30, Uv = new Vector2(DistanceFrom(middle, corner.Position) - Value, 0) },
            };
        }
    }

    private static float DistanceFrom(Vector3 middle, Vector3 place) => new Vector2(place.X - middle.X, place.Z - middle.Z).Length();
}
