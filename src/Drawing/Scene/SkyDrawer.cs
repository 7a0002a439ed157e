/*
 * Covers the view with one large triangle and colours it with one of two builds of the same sky
 * shader, which receives the inverted view matrix and the daylight.
 */
using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Draws the sky behind all objects.</summary>
internal sealed class SkyDrawer : IDisposable
{
    private readonly GlProgram full = new(ShaderText.SkyVertex, ShaderText.SkyFragment);
    private readonly GlProgram simple = new(ShaderText.SkyVertex, ShaderText.SkyFragment, "SIMPLE");
    /// <summary>
    /// The edge from (-1, 3) to (3, -1) passes through (1, 1), so this single triangle covers the
    /// whole square from -1 to 1.
    /// </summary>
    private readonly GpuMesh triangle = new([CreateVertex(-1, -1), CreateVertex(-1, 3), CreateVertex(3, -1)], [0, 1, 2]);

    /// <param name="isSimple">Whether to leave out the sun, which is faster.</param>
    public void Draw(SceneView view, in Daylight light, bool isSimple)
    {
        var program = isSimple ? simple : full;
        Matrix4x4.Invert(view.Matrix, out var back);
        program.Use();
        program.SetUniform("unview", back);
        light.PassTo(program);
        triangle.Draw();
    }

    public void Dispose() => triangle.Dispose();

    private static Vertex CreateVertex(float x, float y) => new(new Vector3(x, y, 0), default, default, uint.MaxValue);
}
