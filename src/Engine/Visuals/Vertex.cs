using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One corner of a mesh. Its colour is multiplied with that of the object that shows the mesh.</summary>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct Vertex(Vector3 Position, Vector3 Normal, Vector2 Uv, uint Rgba);
