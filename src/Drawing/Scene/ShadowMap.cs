using System.Numerics;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>How far the sunlight reaches around the place that a camera looks at.</summary>
internal sealed class ShadowMap : IDisposable
{
    /// <summary>Half the width of the ground that gets shadows.</summary>
    private const float Reach = 23;

    /// <summary>How far before the place the sun's view begins, and how far behind it ends.</summary>
    private const float Depth = 60;

    private uint buffer;
    private int size;

    public uint Texture { get; private set; }

    /// <summary>From the world to the map, as it was drawn last.</summary>
    public Matrix4x4 Matrix { get; private set; }

    /// <summary>Looks at the place that a camera sees best.</summary>
    public void Aim(Camera camera, Vector3 sunDirection, int newSize)
    {
        Resize(newSize);
        var eye = camera.Transform.Position;
        var focus = eye + camera.Transform.Forward * MathF.Min(Reach - 4, camera.Far / 2);
        var turn = Matrix4x4.CreateFromQuaternion(Angle.Look(sunDirection));
        var back = Matrix4x4.Transpose(turn);
        // Whole texels, or the edges of shadows would creep as the camera moves.
        var seen = Vector3.Transform(focus, back);
        var texel = 2 * Reach / size;
        back.Translation = -new Vector3(MathF.Round(seen.X / texel) * texel, MathF.Round(seen.Y / texel) * texel, seen.Z);
        Matrix = back * Matrix4x4.CreateScale(1 / Reach, 1 / Reach, 1 / Depth);
    }

    public void Begin()
    {
        Rlgl.EnableFramebuffer(buffer);
        Rlgl.Viewport(0, 0, size, size);
        Rlgl.ClearScreenBuffers();
    }

    public void Dispose()
    {
        if (buffer == 0) return;
        Rlgl.UnloadFramebuffer(buffer);
        Rlgl.UnloadTexture(Texture);
        buffer = 0;
    }

    private void Resize(int newSize)
    {
        if (size == newSize) return;
        Dispose();
        size = newSize;
        buffer = Rlgl.LoadFramebuffer();
        Texture = Rlgl.LoadTextureDepth(size, size, false);
        Rlgl.EnableFramebuffer(buffer);
        Rlgl.FramebufferAttach(buffer, Texture, FramebufferAttachType.Depth, FramebufferAttachTextureType.Texture2D, 0);
        Rlgl.DisableFramebuffer();
    }
}
