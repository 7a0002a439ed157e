using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One corner of a mesh. Its colour is multiplied with that of the object that shows the mesh.</summary>
/// <param name="Matter">What wind and light do to it: a number that <see cref="Engine.Material"/> makes.</param>
/// <param name="Uv">Its place in a picture; on water the first part is its distance from the shore.</param>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct Vertex(Vector3 Position, float Matter, Vector3 Normal, Vector2 Uv, uint Rgba)
{
    public Vertex(Vector3 position, Vector3 normal, Vector2 uv, uint rgba) : this(position, 0, normal, uv, rgba)
    {
    }
}
