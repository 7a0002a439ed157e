using System.Numerics;

namespace Engine;

/// <summary>How a solid takes wind and light, beside its colour. Mesh files say it with these words, for a solid or all below an element.</summary>
/// <param name="Wind">How far the wind moves a corner, as a share of its height.</param>
/// <param name="Ground">How much the colour varies from place to place, as large lawns do.</param>
/// <param name="Lamp">Shines by itself, so many times as bright as its colour.</param>
/// <param name="Water">Water whose shore has this radius around the solid's middle.</param>
internal readonly record struct Matter(float Wind, float Ground, float Lamp, float? Water)
{
    // What the largest byte stands for; the shaders know these figures.
    private const float MostSway = 0.5f;
    private const float MostGround = 0.5f;
    private const float MostLamp = 2;

    public Matter Read(ContentNode node, AssetFile file) => new(
        node.Read(file, "wind", Wind), node.Read(file, "ground", Ground), node.Read(file, "lamp", Lamp),
        node["water"] is null ? Water : node.Read(file, "water", 0f));

    public void PaintOn(Span<Vertex> corners, Vector3 middle)
    {
        if (this == default) return;
        foreach (ref var corner in corners)
        {
            var place = corner.Position;
            var matter = Byte(Wind * place.Y / MostSway) | Byte(Ground / MostGround) << 8 | Byte(Lamp / MostLamp) << 16;
            if (Water is { } shore)
            {
                matter |= 255u << 24;
                corner = corner with { Uv = new Vector2(Vector2.Distance(new(place.X, place.Z), new(middle.X, middle.Z)) - shore, 0) };
            }
            corner = corner with { Matter = matter };
        }
    }

    private static uint Byte(float share) => (uint)(Math.Clamp(share, 0, 1) * 255 + 0.5f);
}
