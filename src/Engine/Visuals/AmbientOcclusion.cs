using System.Numerics;

namespace Engine;

/// <summary>
/// Darkens a mesh where its parts are close together, because less light gets there. This happens only once, when the mesh is built.
/// </summary>
internal sealed class AmbientOcclusion
{
    private const float MaxDarkening = 0.6f;

    /// <summary>How far the shadow of a part reaches, as a fraction of its radius.</summary>
    private const float Reach = 0.35f;

    // The distance beyond which a shadow is too weak to be visible, as a multiple of its reach.
    private const float MaxDistance = 5;

    private readonly List<Piece> pieces = [];

    /// <param name="vertexRange">The indexes of the part's vertices in the mesh.</param>
    /// <param name="shadowStrength">How dark other parts' shadows are on this one. Use 0 for parts with few vertices, because whole sides would turn
    /// dark.</param>
    public void AddPart(Mesh part, in Matrix4x4 transform, Range vertexRange, float shadowStrength)
    {
        var body = Matrix4x4.CreateScale((part.Max - part.Min) / 2) * Matrix4x4.CreateTranslation(part.Center) * transform;
        Span<float> radii = [GetRow(body, 0).Length(), GetRow(body, 1).Length(), GetRow(body, 2).Length()];
        radii.Sort();
        // Don't darken long parts, because they would be dark from end to end. Flat parts cast no shadow, because shadows are calculated
        // for ellipsoids.
        if (radii[2] > 4 * radii[1]) shadowStrength = 0;
        var castsShadow = Matrix4x4.Invert(body, out var inverse) && radii[0] * 4 > radii[1];
        pieces.Add(new Piece(
            body, inverse, vertexRange, MathF.Cbrt(radii[0] * radii[1] * radii[2]), radii[2], shadowStrength, castsShadow));
    }

    /// <param name="strength">How dark the shadows are, where 1 is normal.</param>
    public void Darken(Span<Vertex> vertices, float strength)
    {
        foreach (var piece in pieces)
        {
            if (piece.ShadowStrength == 0) continue;
            var corners = vertices[piece.VertexRange];
            foreach (var other in pieces)
            {
                if (!other.CastsShadow || other == piece) continue;
                var near = piece.LongestRadius + other.LongestRadius + MaxDistance * Reach * other.Size;
                if (Vector3.DistanceSquared(piece.Body.Translation, other.Body.Translation) > near * near) continue;
                foreach (ref var corner in corners)
                    corner = corner with { Rgba = Darken(corner.Rgba, strength * piece.ShadowStrength * other.GetShadowAt(corner)) };
            }
        }
    }

    private static uint Darken(uint rgba, float darkness)
    {
        var darkened = rgba & 0xff000000;
        for (var shift = 0; shift < 24; shift += 8)
        {
            var part = (rgba >> shift & 255) / 255f;
            // Darken bright colours less. Otherwise, white clouds would look like stones.
            part *= 1 - MaxDarkening * darkness * (1 - part / 2);
            darkened |= (uint)(part * 255 + 0.5f) << shift;
        }
        return darkened;
    }

    private static Vector3 GetRow(in Matrix4x4 matrix, int rowIndex) => new(matrix[rowIndex, 0], matrix[rowIndex, 1], matrix[rowIndex, 2]);

    /// <param name="Body">Converts a sphere with a radius of 1 to an ellipsoid with the size and position of the part.</param>
    /// <param name="ShadowStrength">How dark other parts' shadows are on this one.</param>
    private sealed record Piece(
        Matrix4x4 Body, Matrix4x4 Inverse, Range VertexRange, float Size, float LongestRadius, float ShadowStrength, bool CastsShadow)
    {
        /// <summary>Returns how much light the part blocks at a vertex, from 0 to 1.</summary>
        public float GetShadowAt(in Vertex vertex)
        {
            var inside = Vector3.Transform(vertex.Position, Inverse);
            var distance = inside.Length();
            if (distance <= 1) return 1;
            var way = Vector3.Transform(inside / distance, Body) - vertex.Position;
            var length = MathF.Max(way.Length(), 1e-6f);
            return MathF.Max(0, 0.25f + 0.75f * Vector3.Dot(vertex.Normal, way / length)) * MathF.Exp(-length / (Reach * Size));
        }
    }
}
