using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>The light and the sky colours of a scene, in the form that shaders need.</summary>
internal readonly record struct Daylight(
    Vector3 Direction, Vector3 Sun, Vector3 Sky, Vector3 Ground, Vector3 Rim, Vector3 Top, Vector3 Horizon, Vector3 Glow, Vector2 Fog,
    bool HasShadows)
{
    /// <summary>Returns the light of a scene. A scene without a sun gets plain light from above, and no fog.</summary>
    public static Daylight FromSun(Sun? sun)
    {
        if (sun is null)
        {
            return new(
                Maths.Normalize(new Vector3(-0.3f, -1, 0.4f)), new(0.8f), new(0.6f), new(0.5f), default, new(0.47f, 0.71f, 0.98f),
                new(0.84f, 0.93f, 1), new(0.84f, 0.93f, 1), default, false);
        }
        return new(
            sun.Transform.Forward, ToVector(sun.Light) * sun.Brightness, ToVector(sun.Sky) * sun.Ambient,
            ToVector(sun.Ground) * sun.Ambient,
            ToVector(sun.Sky) * 0.11f,
            ToVector(sun.SkyTop), ToVector(sun.Horizon), ToVector(sun.Glow), sun.Fog, sun.HasShadows);
    }

    /// <summary>Passes all values to a shader program, which ignores those that it doesn't use.</summary>
    public void PassTo(GlProgram program)
    {
        program.SetUniform("sunDirection", Direction);
        program.SetUniform("sunColor", Sun);
        program.SetUniform("skyLight", Sky);
        program.SetUniform("groundLight", Ground);
        program.SetUniform("skyRim", Rim);
        program.SetUniform("skyTop", Top);
        program.SetUniform("horizon", Horizon);
        program.SetUniform("sunGlow", Glow);
        program.SetUniform("fog", Fog);
    }

    private static Vector3 ToVector(Color color) => new(color.R, color.G, color.B);
}
