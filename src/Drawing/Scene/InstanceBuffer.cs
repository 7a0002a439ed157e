using Raylib_cs;

namespace Drawing;

/// <summary>All copies of meshes that one picture needs, brought to the graphics card in one go.</summary>
internal sealed unsafe class InstanceBuffer : IDisposable
{
    /// <summary>The card may still read the last buffers while the next one is filled.</summary>
    private const int Buffers = 3;

    private readonly uint[] ids = new uint[Buffers];
    private readonly int[] sizes = new int[Buffers];
    private Instance[] items = new Instance[1024];
    private int current;

    public int Count { get; private set; }

    public void Clear() => Count = 0;

    public int Add(in Instance item)
    {
        if (Count == items.Length) Array.Resize(ref items, Count * 2);
        items[Count] = item;
        return Count++;
    }

    public void Add(ReadOnlySpan<Instance> more)
    {
        if (Count + more.Length > items.Length) Array.Resize(ref items, Math.Max(items.Length * 2, Count + more.Length));
        more.CopyTo(items.AsSpan(Count));
        Count += more.Length;
    }

    public void Upload()
    {
        if (Count == 0) return;
        current = (current + 1) % Buffers;
        fixed (Instance* data = items)
        {
            if (sizes[current] < Count)
            {
                if (ids[current] != 0) Rlgl.UnloadVertexBuffer(ids[current]);
                sizes[current] = items.Length;
                ids[current] = Rlgl.LoadVertexBuffer(data, items.Length * Instance.Size, true);
            }
            else
            {
                Rlgl.UpdateVertexBuffer(ids[current], data, Count * Instance.Size, 0);
            }
        }
    }

    /// <summary>Points the copies' attributes of the mesh in use at those from a number on.</summary>
    public void Attach(int first)
    {
        Rlgl.EnableVertexBuffer(ids[current]);
        var offset = first * Instance.Size;
        for (uint i = 0; i < 3; i++) Attach(4 + i, 4, Gl.Float, offset + (int)i * 16);
        for (uint i = 0; i < 3; i++) Attach(7 + i, 4, Gl.UnsignedByte, offset + 48 + (int)i * 4);
        Attach(10, 1, Gl.Float, offset + 60);
    }

    public void Dispose()
    {
        foreach (var id in ids)
            if (id != 0) Rlgl.UnloadVertexBuffer(id);
    }

    private static void Attach(uint attribute, int parts, int type, int offset)
    {
        Rlgl.SetVertexAttribute(attribute, parts, type, type == Gl.UnsignedByte, Instance.Size, offset);
        Rlgl.EnableVertexAttribute(attribute);
        Rlgl.SetVertexAttributeDivisor(attribute, 1);
    }
}
