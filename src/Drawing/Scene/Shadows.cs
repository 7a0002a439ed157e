using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>
/// The shadow maps: a sharp one near the camera and, at high quality, one for distant objects and one for light from the sky.
/// </summary>
internal sealed class Shadows : IDisposable
{
    private const int FarEvery = 8;

    private readonly ShadowMap sun = new("sun", 23, 60);
    private readonly ShadowMap far = new("far", 90, 120);
    private readonly ShadowMap sky = new("sky", 23, 60);
    private bool isOn;
    private int frame;

    /// <summary>The maps that must be drawn again in this frame.</summary>
    public List<ShadowMap> Due { get; } = [];

    public void Gather(Visuals visuals, Camera? camera, in Daylight light, QualityLevel quality, InstanceBuffer instances)
    {
        Due.Clear();
        isOn = light.HasShadows;
        if (!isOn || camera is null or { IsOrthographic: true }) return;
        var isCoarse = quality.CoarseFrom < 30;
        if (frame % quality.ShadowEvery == 0)
        {
            Add(sun, light.Direction, quality.ShadowSize, isCoarse);
            if (quality.HasShade) Add(sky, -Vector3.UnitY, 256, true);
        }
        if (quality.HasShade && frame % FarEvery == 0) Add(far, light.Direction, 1024, true);
        frame++;

        void Add(ShadowMap map, Vector3 direction, int size, bool coarse)
        {
            map.Gather(visuals, camera, quality, direction, size, coarse, instances);
            Due.Add(map);
        }
    }

    /// <summary>Where the sun's shadows are, in a coarse grid.</summary>
    public ShadeGrid Grid => sun.Grid;

    /// <summary>Makes sure that all maps are drawn again in the next frame, after they have been used for another camera.</summary>
    public void Forget() => frame = 0;

    public void Set(GlProgram program, bool hasShade)
    {
        program.Set("shadeStrength", isOn ? 1f : 0f);
        sun.Set(program, 1);
        if (!hasShade) return;
        far.Set(program, 2);
        sky.Set(program, 3);
    }

    public void Dispose()
    {
        sun.Dispose();
        far.Dispose();
        sky.Dispose();
    }
}
