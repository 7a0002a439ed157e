/*
 * Holds one mesh in a vertex array and gathers the instances that are to be drawn with it. Add
 * collects them, CopyTo places them in an array shared with other meshes and remembers where, and
 * Draw reads them back from the GL buffer made from that array. Count must not change between
 * CopyTo and Draw.
 */
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>A mesh on the graphics card, and the models that show it in the pass being gathered.</summary>
internal sealed unsafe class MeshBuffers
{
    private const int Float = 0x1406;
    private const int UnsignedByte = 0x1401;
    private const int VertexSize = 36;

    private readonly uint vertexArray;
    private readonly int indexCount;
    private Instance[] instances = new Instance[4];
    private int firstInstance;

    public MeshBuffers(Mesh mesh)
    {
        indexCount = mesh.Indices.Length;
        vertexArray = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(vertexArray);
        // Loading leaves the buffer bound, and the attribute calls below refer to whichever buffer
        // is bound at that moment.
        fixed (Vertex* vertices = mesh.Vertices) Rlgl.LoadVertexBuffer(vertices, mesh.Vertices.Length * VertexSize, false);
        Attribute(0, 3, Float, false, VertexSize, 0);
        Attribute(1, 3, Float, false, VertexSize, 12);
        Attribute(2, 4, UnsignedByte, true, VertexSize, 32);
        fixed (ushort* indices = mesh.Indices) Rlgl.LoadVertexBufferElement(indices, mesh.Indices.Length * sizeof(ushort), false);
        Rlgl.DisableVertexArray();
    }

    public int Count { get; private set; }

    public void Add(in Instance instance)
    {
        if (Count == instances.Length) Array.Resize(ref instances, Count * 2);
        instances[Count++] = instance;
    }

    public void Clear() => Count = 0;

    /// <summary>Moves the gathered instances to a buffer shared by all meshes.</summary>
    public void CopyTo(Span<Instance> all, ref int next)
    {
        // If next is 5 and three instances are copied, this mesh keeps 5 and the following one
        // starts at 8.
        firstInstance = next;
        instances.AsSpan(0, Count).CopyTo(all[next..]);
        next += Count;
    }

    public void Draw(uint instanceBuffer)
    {
        Rlgl.EnableVertexArray(vertexArray);
        Rlgl.EnableVertexBuffer(instanceBuffer);
        for (uint i = 0; i < 5; i++)
        {
            // The attributes are set again for every draw because firstInstance can differ each
            // time.
            Attribute(3 + i, 4, Float, false, Instance.Size, firstInstance * Instance.Size + (int)i * 16);
            // A divisor of 1 moves the attribute on once per instance instead of once per vertex.
            Rlgl.SetVertexAttributeDivisor(3 + i, 1);
        }
        Rlgl.DrawVertexArrayElementsInstanced(0, indexCount, null, Count);
    }

    private static void Attribute(uint index, int size, int type, bool normalized, int stride, int offset)
    {
        Rlgl.SetVertexAttribute(index, size, type, normalized, stride, offset);
        Rlgl.EnableVertexAttribute(index);
    }
}
