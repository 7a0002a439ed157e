using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A corner of the triangles in a mesh. Its colour is multiplied by that of the object that shows the mesh.</summary>
/// <param name="Matter">The number of the vertex's <see cref="Engine.Material"/>, which determines how wind and light affect it.</param>
/// <param name="Uv">The position in a picture. For water, the first value is the distance from the shore.</param>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct Vertex(Vector3 Position, float Matter, Vector3 Normal, Vector2 Uv, uint Rgba)
{
    public Vertex(Vector3 position, Vector3 normal, Vector2 uv, uint rgba) : this(position, 0, normal, uv, rgba)
    {
    }
}
