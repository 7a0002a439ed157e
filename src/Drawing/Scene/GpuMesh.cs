using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>A mesh on the graphics card.</summary>
internal sealed unsafe class GpuMesh : IDisposable
{
    private readonly uint array;
    private readonly uint vertices;
    private readonly uint indices;
    private readonly int count;

    public GpuMesh(ReadOnlySpan<Vertex> corners, ReadOnlySpan<ushort> triangles)
    {
        count = triangles.Length;
        array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(array);
        fixed (Vertex* data = corners) vertices = Rlgl.LoadVertexBuffer(data, corners.Length * sizeof(Vertex), false);
        Attach(0, 4, Gl.Float, 0);
        Attach(1, 3, Gl.Float, 16);
        Attach(2, 2, Gl.Float, 28);
        Attach(3, 4, Gl.UnsignedByte, 36);
        fixed (ushort* data = triangles) indices = Rlgl.LoadVertexBufferElement(data, triangles.Length * sizeof(ushort), false);
        Rlgl.DisableVertexArray();
    }

    /// <summary>The frame in which the mesh was drawn last.</summary>
    public int LastUse { get; set; }

    /// <summary>Draws the mesh where its corners stand.</summary>
    public void Draw()
    {
        Rlgl.EnableVertexArray(array);
        Rlgl.DrawVertexArrayElements(0, count, null);
    }

    public void Draw(InstanceBuffer instances, int first, int copies)
    {
        Rlgl.EnableVertexArray(array);
        instances.Attach(first);
        Rlgl.DrawVertexArrayElementsInstanced(0, count, null, copies);
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(array);
        Rlgl.UnloadVertexBuffer(vertices);
        Rlgl.UnloadVertexBuffer(indices);
    }

    private static void Attach(uint attribute, int parts, int type, int offset)
    {
        Rlgl.SetVertexAttribute(attribute, parts, type, type == Gl.UnsignedByte, sizeof(Vertex), offset);
        Rlgl.EnableVertexAttribute(attribute);
    }
}
