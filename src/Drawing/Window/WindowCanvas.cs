/*
 * Runs a caller's Skia painting on top of what raylib has drawn, in the same OpenGL context, which
 * must be current from construction to disposal. Paint hands over from raylib to Skia and back,
 * and keeps one surface over framebuffer 0 until the window size changes.
 */
using Raylib_cs;
using SkiaSharp;

namespace Drawing;

/// <summary>Lets Skia paint over what is in the window, on the same graphics context.</summary>
internal sealed class WindowCanvas : IDisposable
{
    private const uint Rgba8 = 0x8058;

    private readonly GRContext context;
    private GRBackendRenderTarget? target;
    private SKSurface? surface;
    private (int Width, int Height) size;

    public WindowCanvas()
    {
        using var gl = GRGlInterface.Create();
        context = GRContext.CreateGl(gl) ?? throw new InvalidOperationException("The windows' painter found no OpenGL to paint with.");
    }

    /// <param name="paint">Paints in window pixels from the upper left corner.</param>
    public void Paint(int width, int height, Action<SKCanvas> paint)
    {
        // Raylib collects shapes before drawing them, so without this, waiting shapes would land
        // on top of Skia's picture.
        Rlgl.DrawRenderBatchActive();
        Rlgl.DisableFramebuffer();
        // Skia remembers OpenGL state and would skip calls it thinks redundant, although raylib
        // has changed that state since.
        context.ResetContext();
        if (surface is null || size != (width, height)) Resize(width, height);
        paint(surface!.Canvas);
        surface.Flush();
        context.Flush();
        // What Skia leaves behind is not what the rest of the drawing expects.
        Rlgl.DisableShader();
        Rlgl.DisableVertexArray();
        Rlgl.DisableVertexBuffer();
        Rlgl.DisableVertexBufferElement();
        Rlgl.ActiveTextureSlot(0);
        Rlgl.DisableScissorTest();
        Rlgl.EnableColorBlend();
        // Raylib ignores a blend mode that it believes is already set, so switching away and back
        // forces the alpha settings into OpenGL.
        Rlgl.SetBlendMode(BlendMode.Additive);
        Rlgl.SetBlendMode(BlendMode.Alpha);
        Rlgl.ColorMask(true, true, true, true);
        Rlgl.EnableDepthMask();
    }

    public void Dispose()
    {
        surface?.Dispose();
        target?.Dispose();
        context.Dispose();
    }

    private void Resize(int width, int height)
    {
        surface?.Dispose();
        target?.Dispose();
        size = (width, height);
        target = new GRBackendRenderTarget(width, height, 0, 8, new GRGlFramebufferInfo(0, Rgba8));
        // OpenGL counts rows from the bottom. This origin makes Skia flip them, so y = 0 is the
        // top.
        surface = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new InvalidOperationException("The window's picture can't be painted on.");
    }
}
