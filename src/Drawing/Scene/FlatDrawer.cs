using System.Numerics;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Draws the quads that sprites, texts, lines and particles are made of.</summary>
internal sealed unsafe class FlatDrawer : IDisposable
{
    /// <summary>As many quads as short indices reach.</summary>
    private const int Most = 16384;

    // So high that nothing can be in the way.
    private static readonly Vector3 Nobody = new(1e4f, 1e6f, 0);

    private readonly GlProgram program = new(ShaderText.FlatVertex, ShaderText.FlatFragment);
    private readonly uint array;
    private readonly uint indices;
    private uint vertices;
    private int size;

    public FlatDrawer()
    {
        var numbers = new ushort[Most * 6];
        ReadOnlySpan<int> corners = [0, 1, 2, 1, 3, 2];
        for (var i = 0; i < numbers.Length; i++) numbers[i] = (ushort)(i / 6 * 4 + corners[i % 6]);
        array = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(array);
        fixed (ushort* data = numbers) indices = Rlgl.LoadVertexBufferElement(data, numbers.Length * sizeof(ushort), false);
        Rlgl.DisableVertexArray();
    }

    public void Upload(QuadList quads)
    {
        if (quads.Count == 0) return;
        Rlgl.EnableVertexArray(array);
        fixed (FlatVertex* data = quads.Vertices)
        {
            var bytes = quads.Vertices.Length * sizeof(FlatVertex);
            if (bytes > size)
            {
                if (vertices != 0) Rlgl.UnloadVertexBuffer(vertices);
                size = bytes * 2;
                vertices = Rlgl.LoadVertexBuffer(null, size, true);
            }
            Rlgl.UpdateVertexBuffer(vertices, data, bytes, 0);
        }
    }

    public void Use(SceneView view, in Daylight light)
    {
        program.Use();
        program.Set("view", view.Matrix);
        program.Set("eye", view.Eye);
        light.Set(program);
        program.Set("subject", view.Sight?.Place ?? Nobody);
    }

    public void Draw(uint texture, int first, int count)
    {
        program.SetTexture("picture", 0, texture);
        Rlgl.EnableVertexArray(array);
        for (; count > 0; first += Most, count -= Most)
        {
            Rlgl.EnableVertexBuffer(vertices);
            var offset = first * 4 * sizeof(FlatVertex);
            Attach(0, 3, Gl.Float, offset);
            Attach(1, 2, Gl.Float, offset + 12);
            Attach(2, 4, Gl.UnsignedByte, offset + 20);
            Rlgl.DrawVertexArrayElements(0, Math.Min(count, Most) * 6, null);
        }
    }

    public void Dispose()
    {
        Rlgl.UnloadVertexArray(array);
        Rlgl.UnloadVertexBuffer(indices);
        if (vertices != 0) Rlgl.UnloadVertexBuffer(vertices);
    }

    private static void Attach(uint attribute, int parts, int type, int offset)
    {
        Rlgl.SetVertexAttribute(attribute, parts, type, type == Gl.UnsignedByte, sizeof(FlatVertex), offset);
        Rlgl.EnableVertexAttribute(attribute);
    }
}
