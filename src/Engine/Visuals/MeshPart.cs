using System.Numerics;

namespace Engine;

/// <summary>A part of a mesh. It consists of some of the mesh's triangles, and the box around them.</summary>
internal readonly record struct MeshPart(Range Indices, Vector3 Min, Vector3 Max);
