/*
 * Gathers instances in an array in memory that grows on demand, then copies the filled part into
 * one GL buffer that meshes read from. Add everything before Upload, and call Upload before
 * drawing, because later additions stay in memory only.
 */
namespace Drawing;

/// <summary>Collects the copies of all meshes in a frame, and sends them to the graphics card together.</summary>
internal sealed unsafe class InstanceBuffer : IDisposable
{
    private readonly uint buffer = Gl.CreateObject(Gl.GenBuffers);
    private Instance[] items = new Instance[1024];

    public int Count { get; private set; }

    public void Clear() => Count = 0;

    public int Add(in Instance item)
    {
        if (Count == items.Length) Array.Resize(ref items, Count * 2);
        items[Count] = item;
        return Count++;
    }

    public void Add(ReadOnlySpan<Instance> newItems)
    {
        // Doubling alone can fall short for a large span: with 1,024 items stored and 3,000
        // arriving, the array grows to 4,024, not 2,048.
        if (Count + newItems.Length > items.Length) Array.Resize(ref items, Math.Max(items.Length * 2, Count + newItems.Length));
        newItems.CopyTo(items.AsSpan(Count));
        Count += newItems.Length;
    }

    public void Upload() => Gl.SetBufferData<Instance>(Gl.ArrayBuffer, buffer, items.AsSpan(0, Count), Gl.StreamDraw);

    /// <summary>Makes the current mesh read its copies from the buffer, beginning with the given index.</summary>
    public void BindAttributesFrom(int firstInstance)
    {
        Gl.BindBuffer(Gl.ArrayBuffer, buffer);
        // Offsets are in bytes and must match the field order of Instance: copy 2 starts at 128,
        // its packed colours at 176 and its outline width at 188.
        var offset = firstInstance * Instance.Size;
        for (uint i = 0; i < 3; i++) BindAttribute(4 + i, 4, Gl.Float, offset + (int)i * 16);
        for (uint i = 0; i < 3; i++) BindAttribute(7 + i, 4, Gl.UnsignedByte, offset + 48 + (int)i * 4);
        BindAttribute(10, 1, Gl.Float, offset + 60);
    }

    public void Dispose() => Gl.DeleteObject(Gl.DeleteBuffers, buffer);

    private static void BindAttribute(uint attribute, int componentCount, uint type, int offset)
    {
        Gl.SetVertexAttribute(attribute, componentCount, type, Instance.Size, offset);
        Gl.VertexAttribDivisor(attribute, 1);
    }
}
