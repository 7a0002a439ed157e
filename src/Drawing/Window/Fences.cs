using System.Runtime.InteropServices;
using static SDL.SDL3;
using unsafe Bind = delegate* unmanaged<uint, uint, void>;
using unsafe Fill = delegate* unmanaged<uint, int, int, int, int, int, uint, uint, void*, void>;

namespace Drawing;

/// <summary>
/// Prevents a crash in llvmpipe, the driver that draws the game without a graphics card. It can delete OpenGL fences too early, so the game
/// keeps them for a while.
/// </summary>
internal static unsafe class Fences
{
    /// <summary>How long a fence is kept, in nanoseconds. Even on a busy computer, no thread uses it longer than this.</summary>
    private const ulong FenceLifetime = 2 * SDL_NS_PER_SECOND;

    private static readonly Bind DriverBindFramebuffer = (Bind)Gl.FindFunction("glBindFramebuffer"u8);
    private static readonly Fill DriverFillTexture = (Fill)Gl.FindFunction("glTexSubImage2D"u8);
    private static readonly Queue<(nint Fence, ulong Time)> KeptFences = [];
    private static readonly delegate* unmanaged<void> DriverFinish = (delegate* unmanaged<void>)Gl.FindFunction("glFinish"u8);
    private static uint bound;

    /// <summary>Forgets the fences of the previous OpenGL context, which were deleted together with it.</summary>
    public static void Begin()
    {
        KeptFences.Clear();
        bound = 0;
    }

    /// <summary>Creates a fence, which also makes the driver start to draw. Does nothing if there is a graphics card.</summary>
    public static void AddFence()
    {
        if (!GraphicsCard.IsMissing) return;
        var now = SDL_GetTicksNS();
        while (KeptFences.TryPeek(out var oldest) && now - oldest.Time > FenceLifetime) Gl.DeleteSync(KeptFences.Dequeue().Fence);
        KeptFences.Enqueue((Gl.FenceSync(Gl.SyncGpuCommandsComplete, 0), now));
    }

    /// <summary>Waits until the driver has drawn a texture that other pictures need. Does nothing if there is a graphics card.</summary>
    public static void Finish()
    {
        if (!GraphicsCard.IsMissing) return;
        AddFence();
        DriverFinish();
    }

    /// <summary>Replaces the driver's function of the same name, to add a fence whenever the framebuffer changes.</summary>
    [UnmanagedCallersOnly]
    public static void BindFramebuffer(uint kind, uint framebuffer)
    {
        if (framebuffer != bound) AddFence();
        bound = framebuffer;
        DriverBindFramebuffer(kind, framebuffer);
    }

    /// <summary>Replaces the driver's function for changing a texture, to add a fence before each change.</summary>
    [UnmanagedCallersOnly]
    public static void FillTexture(uint kind, int level, int x, int y, int width, int height, uint format, uint type, void* pixels)
    {
        AddFence();
        DriverFillTexture(kind, level, x, y, width, height, format, type, pixels);
    }
}
