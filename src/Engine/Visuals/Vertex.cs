using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One corner of a mesh. Its colour is multiplied with that of the object that shows the mesh.</summary>
/// <param name="Uv">Its place in a picture; on water the first part is its distance from the shore.</param>
/// <param name="Matter">How it takes wind and light, a byte each: sway, ground, lamp, water.</param>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct Vertex(Vector3 Position, Vector3 Normal, Vector2 Uv, uint Rgba, uint Matter = 0);
