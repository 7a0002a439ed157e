using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One corner of a flat thing in the world. Its colour is multiplied with its opacity already.</summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly record struct FlatVertex(Vector3 Position, Vector2 Uv, uint Rgba);
