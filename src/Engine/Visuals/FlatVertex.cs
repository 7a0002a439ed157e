using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A corner of a flat object in the world, such as a sprite. Its colour is already multiplied by its opacity.</summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly record struct FlatVertex(Vector3 Position, Vector2 Uv, uint Rgba);
