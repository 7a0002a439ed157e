using Engine;

namespace Drawing;

/// <summary>A mesh on the graphics card.</summary>
internal sealed unsafe class GpuMesh : IDisposable
{
    private readonly uint array = Gl.Make(Gl.GenVertexArrays);
    private readonly uint vertices = Gl.Make(Gl.GenBuffers);
    private readonly uint indices = Gl.Make(Gl.GenBuffers);
    private readonly int count;

    public GpuMesh(ReadOnlySpan<Vertex> corners, ReadOnlySpan<ushort> triangles)
    {
        count = triangles.Length;
        Gl.BindVertexArray(array);
        Gl.Fill(Gl.ArrayBuffer, vertices, corners, Gl.StaticDraw);
        Gl.Attach(0, 4, Gl.Float, sizeof(Vertex), 0);
        Gl.Attach(1, 3, Gl.Float, sizeof(Vertex), 16);
        Gl.Attach(2, 2, Gl.Float, sizeof(Vertex), 28);
        Gl.Attach(3, 4, Gl.UnsignedByte, sizeof(Vertex), 36);
        Gl.Fill(Gl.ElementArrayBuffer, indices, triangles, Gl.StaticDraw);
    }

    /// <summary>The frame in which the mesh was drawn last.</summary>
    public int LastUse { get; set; }

    /// <summary>Draws the mesh where its corners stand.</summary>
    public void Draw()
    {
        Gl.BindVertexArray(array);
        Gl.DrawElements(Gl.Triangles, count, Gl.UnsignedShort, 0);
    }

    public void Draw(InstanceBuffer instances, int first, int copies)
    {
        Gl.BindVertexArray(array);
        instances.Attach(first);
        Gl.DrawElementsInstanced(Gl.Triangles, count, Gl.UnsignedShort, 0, copies);
    }

    public void Dispose()
    {
        Gl.Delete(Gl.DeleteVertexArrays, array);
        Gl.Delete(Gl.DeleteBuffers, vertices);
        Gl.Delete(Gl.DeleteBuffers, indices);
    }
}
