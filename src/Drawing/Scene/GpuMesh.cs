using Engine;

namespace Drawing;

/// <summary>A mesh on the graphics card.</summary>
internal sealed unsafe class GpuMesh : IDisposable
{
    private readonly uint array = Gl.CreateObject(Gl.GenVertexArrays);
    private readonly uint vertices = Gl.CreateObject(Gl.GenBuffers);
    private readonly uint indices = Gl.CreateObject(Gl.GenBuffers);
    private readonly int count;

    public GpuMesh(ReadOnlySpan<Vertex> vertexData, ReadOnlySpan<ushort> indexData)
    {
        count = indexData.Length;
        Gl.BindVertexArray(array);
        Gl.SetBufferData(Gl.ArrayBuffer, vertices, vertexData, Gl.StaticDraw);
        Gl.SetVertexAttribute(0, 4, Gl.Float, sizeof(Vertex), 0);
        Gl.SetVertexAttribute(1, 3, Gl.Float, sizeof(Vertex), 16);
        Gl.SetVertexAttribute(2, 2, Gl.Float, sizeof(Vertex), 28);
        Gl.SetVertexAttribute(3, 4, Gl.UnsignedByte, sizeof(Vertex), 36);
        Gl.SetBufferData(Gl.ElementArrayBuffer, indices, indexData, Gl.StaticDraw);
    }

    /// <summary>The number of the last frame in which the mesh was drawn.</summary>
    public int LastUse { get; set; }

    /// <summary>Draws a single copy of the mesh at its original position.</summary>
    /// <param name="part">The range of vertex indices to draw, or null for the whole mesh.</param>
    public void Draw(Range? part = null)
    {
        var (from, length) = (part ?? Range.All).GetOffsetAndLength(count);
        Gl.BindVertexArray(array);
        Gl.DrawElements(Gl.Triangles, length, Gl.UnsignedShort, from * sizeof(ushort));
    }

    public void Draw(InstanceBuffer instances, int firstInstance, int instanceCount, Range? part = null)
    {
        var (from, length) = (part ?? Range.All).GetOffsetAndLength(count);
        Gl.BindVertexArray(array);
        instances.BindAttributesFrom(firstInstance);
        Gl.DrawElementsInstanced(Gl.Triangles, length, Gl.UnsignedShort, from * sizeof(ushort), instanceCount);
    }

    public void Dispose()
    {
        Gl.DeleteObject(Gl.DeleteVertexArrays, array);
        Gl.DeleteObject(Gl.DeleteBuffers, vertices);
        Gl.DeleteObject(Gl.DeleteBuffers, indices);
    }
}
