/*
 * Binds the given texture to slot 0 and draws it on two triangles with its own shader program.
 */
using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Draws the finished picture of the scene into the window, behind the UI.</summary>
internal sealed class Underlay : IDisposable
{
    private readonly GlProgram program = new(ShaderText.UnderlayVertex, ShaderText.UnderlayFragment);
    /// <summary>
    /// The corners differ only in their Vector2, from 0 to 1, so the vertex shader has to place
    /// them by it. Both triangles share the diagonal from (0, 0) to (1, 1).
    /// </summary>
    private readonly GpuMesh corners = new(
        [CreateVertex(0, 0), CreateVertex(0, 1), CreateVertex(1, 1), CreateVertex(1, 0)], [0, 1, 2, 0, 2, 3]);

    public void Draw(uint picture)
    {
        program.Use();
        program.SetTexture("picture", 0, picture);
        corners.Draw();
    }

    public void Dispose() => corners.Dispose();

    private static Vertex CreateVertex(float x, float y) => new(default, default, new Vector2(x, y), uint.MaxValue);
}
