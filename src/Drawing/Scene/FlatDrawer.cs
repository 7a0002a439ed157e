/*
 * Draws ranges of quads from one shared vertex buffer. The constructor fills an index buffer once,
 * Upload replaces the vertices, SetView enables the shader and sets its values, and Draw then
 * draws a range with one texture. Draw relies on the program that SetView enabled and on the
 * vertices of the latest Upload.
 */
using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Draws sprites, text, lines and particles, which all consist of quads.</summary>
internal sealed unsafe class FlatDrawer : IDisposable
{
    /// <summary>The maximum number of quads per draw call, because a vertex index has only 16 bits.</summary>
    private const int MaxQuads = 16384;

    private readonly GlProgram program = new(ShaderText.FlatVertex, ShaderText.FlatFragment);
    private readonly uint array = Gl.CreateObject(Gl.GenVertexArrays);
    private readonly uint vertices = Gl.CreateObject(Gl.GenBuffers);
    private readonly uint indices = Gl.CreateObject(Gl.GenBuffers);

    public FlatDrawer()
    {
        var numbers = new ushort[MaxQuads * 6];
        ReadOnlySpan<int> corners = [0, 1, 2, 1, 3, 2];
        // Each quad has 4 vertices and 6 indices: quad 1 gets 4, 5, 6, 5, 7, 6. The last index is
        // 16383 * 4 + 3 = 65535, the largest ushort.
        for (var i = 0; i < numbers.Length; i++) numbers[i] = (ushort)(i / 6 * 4 + corners[i % 6]);
        // The vertex array remembers the index buffer bound while it's active, so it must be bound
        // first.
        Gl.BindVertexArray(array);
        Gl.SetBufferData<ushort>(Gl.ElementArrayBuffer, indices, numbers, Gl.StaticDraw);
    }

    public void Upload(QuadList quads) => Gl.SetBufferData(Gl.ArrayBuffer, vertices, quads.Vertices, Gl.StreamDraw);

    public void SetView(SceneView view, in Daylight light)
    {
        program.Use();
        program.SetUniform("view", view.Matrix);
        program.SetUniform("eye", view.Eye);
        light.PassTo(program);
    }

    public void Draw(uint texture, int firstQuad, int quadCount)
    {
        program.SetTexture("picture", 0, texture);
        Gl.BindVertexArray(array);
        Gl.BindBuffer(Gl.ArrayBuffer, vertices);
        // 40000 quads take three calls, with 16384, 16384 and 7232 quads.
        for (; quadCount > 0; firstQuad += MaxQuads, quadCount -= MaxQuads)
        {
            // The indices start at 0 in each call, so the attributes' offset moves to the first
            // quad instead.
            var offset = firstQuad * 4 * sizeof(FlatVertex);
            Gl.SetVertexAttribute(0, 3, Gl.Float, sizeof(FlatVertex), offset);
            Gl.SetVertexAttribute(1, 2, Gl.Float, sizeof(FlatVertex), offset + 12);
            Gl.SetVertexAttribute(2, 4, Gl.UnsignedByte, sizeof(FlatVertex), offset + 20);
            Gl.DrawElements(Gl.Triangles, Math.Min(quadCount, MaxQuads) * 6, Gl.UnsignedShort, 0);
        }
    }

    public void Dispose()
    {
        Gl.DeleteObject(Gl.DeleteVertexArrays, array);
        Gl.DeleteObject(Gl.DeleteBuffers, vertices);
        Gl.DeleteObject(Gl.DeleteBuffers, indices);
    }
}
