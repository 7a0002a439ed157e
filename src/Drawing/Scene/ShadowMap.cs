using System.Numerics;
using Raylib_cs;

namespace Drawing;

/// <summary>How far the sun's light reaches, seen from the sun.</summary>
internal sealed class ShadowMap
{
    /// <summary>Half the width of the ground that gets shadows.</summary>
    private const float Reach = 32;

    private readonly int size;
    private readonly uint frame;

    public ShadowMap(int size)
    {
        this.size = size;
        frame = Rlgl.LoadFramebuffer();
        Depth = Rlgl.LoadTextureDepth(size, size, false);
        Rlgl.EnableFramebuffer(frame);
        Rlgl.FramebufferAttach(frame, Depth, FramebufferAttachType.Depth, FramebufferAttachTextureType.Texture2D, 0);
        Rlgl.DisableFramebuffer();
    }

    public uint Depth { get; }

    /// <summary>Takes points of the world to the map.</summary>
    public Matrix4x4 Matrix { get; private set; } = Matrix4x4.Identity;

    /// <summary>The ball on the ground that gets shadows.</summary>
    public Vector4 Sphere { get; private set; }

    /// <summary>Turns the map to what lies before the camera.</summary>
    public void Aim(Vector3 eye, Vector3 forward, Quaternion sun)
    {
        var ahead = Vector3.Normalize(new Vector3(forward.X, 0, forward.Z) + new Vector3(0, 0, 1e-4f));
        var middle = eye + ahead * Reach * 0.62f;
        var back = Quaternion.Inverse(sun);
        // Whole texels only, or the edges of resting shadows would crawl as the camera moves.
        var seen = Vector3.Transform(middle, back);
        var texel = Reach * 2 / size;
        seen = new Vector3(MathF.Round(seen.X / texel) * texel, MathF.Round(seen.Y / texel) * texel, seen.Z);
        const float Depth = 160;
        Matrix = Matrix4x4.CreateFromQuaternion(back) * Matrix4x4.CreateTranslation(-seen) * Matrix4x4.CreateScale(1 / Reach, 1 / Reach, 2 / Depth);
        Sphere = new Vector4(middle, Reach * 1.5f);
    }

    public void Begin()
    {
        Rlgl.EnableFramebuffer(frame);
        Rlgl.Viewport(0, 0, size, size);
        Rlgl.ClearScreenBuffers();
    }
}
