using System.Runtime.InteropServices;
using static SDL.SDL3;
using unsafe Bind = delegate* unmanaged<uint, uint, void>;
using unsafe Fill = delegate* unmanaged<uint, int, int, int, int, int, uint, uint, void*, void>;

namespace Drawing;

/// <summary>
/// Keeps the fences behind finished pictures for a while, where the processor draws. Mesa's llvmpipe frees a fence once its picture is
/// done, while one of its drawing threads may still be letting go of it: on a busy machine the thread would then write into memory that
/// belongs to somebody else. A sync object keeps it.
/// </summary>
internal static unsafe class Fences
{
    /// <summary>Longer than a busy machine holds a thread up.</summary>
    private const ulong Patience = 2 * SDL_NS_PER_SECOND;

    private static readonly Bind DriversBind = (Bind)Gl.Find("glBindFramebuffer"u8);
    private static readonly Fill DriversFill = (Fill)Gl.Find("glTexSubImage2D"u8);
    private static readonly Queue<(nint Fence, ulong Time)> Kept = [];
    private static readonly delegate* unmanaged<void> DriversFinish = (delegate* unmanaged<void>)Gl.Find("glFinish"u8);
    private static uint bound;

    /// <summary>Begins with a new context. The old one has taken its fences along.</summary>
    public static void Begin()
    {
        Kept.Clear();
        bound = 0;
    }

    /// <summary>
    /// To be called before the driver finishes a picture, and now and then within a large one: its threads begin with what there is. With
    /// a graphics card it does nothing.
    /// </summary>
    public static void Keep()
    {
        if (!GraphicsCard.IsMissing) return;
        var now = SDL_GetTicksNS();
        while (Kept.TryPeek(out var oldest) && now - oldest.Time > Patience) Gl.DeleteSync(Kept.Dequeue().Fence);
        Kept.Enqueue((Gl.FenceSync(Gl.SyncGpuCommandsComplete, 0), now));
    }

    /// <summary>
    /// To be called after a picture that others are drawn with. Else llvmpipe takes it for unfinished, at times until the next frame, and
    /// waits for all its threads whenever a texture changes. With a graphics card it does nothing.
    /// </summary>
    public static void Finish()
    {
        if (!GraphicsCard.IsMissing) return;
        Keep();
        DriversFinish();
    }

    /// <summary>In place of the driver's own: a picture is finished when another one is begun.</summary>
    [UnmanagedCallersOnly]
    public static void BindFramebuffer(uint kind, uint framebuffer)
    {
        if (framebuffer != bound) Keep();
        bound = framebuffer;
        DriversBind(kind, framebuffer);
    }

    /// <summary>In place of the driver's own: what is drawn with a texture is finished before the texture changes.</summary>
    [UnmanagedCallersOnly]
    public static void FillTexture(uint kind, int level, int x, int y, int width, int height, uint format, uint type, void* pixels)
    {
        Keep();
        DriversFill(kind, level, x, y, width, height, format, type, pixels);
    }
}
