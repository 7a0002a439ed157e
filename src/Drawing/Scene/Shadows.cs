using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>
/// The shadow maps: a sharp one near the camera and, at high quality, one for distant objects and one for light from the sky.
/// </summary>
internal sealed class Shadows : IDisposable
{
    private const int FarMapInterval = 8;

    private readonly ShadowMap sun = new("sun", 23, 60);
    private readonly ShadowMap far = new("far", 90, 120);
    private readonly ShadowMap sky = new("sky", 23, 60);
    private bool isOn;
    private int frame;

    /// <summary>The maps that must be drawn again in this frame.</summary>
    public List<ShadowMap> OutdatedMaps { get; } = [];

    public void UpdateMaps(Visuals visuals, Camera? camera, in Daylight light, QualityLevel quality, InstanceBuffer instances)
    {
        OutdatedMaps.Clear();
        isOn = light.HasShadows;
        if (!isOn || camera is null or { IsOrthographic: true }) return;
        var isCoarse = quality.CoarseFrom < 30;
        if (frame % quality.ShadowInterval == 0)
        {
            UpdateMap(sun, light.Direction, quality.ShadowSize, isCoarse);
            if (quality.HasShade) UpdateMap(sky, -Vector3.UnitY, 256, true);
        }
        if (quality.HasShade && frame % FarMapInterval == 0) UpdateMap(far, light.Direction, 1024, true);
        frame++;

        void UpdateMap(ShadowMap map, Vector3 direction, int size, bool coarse)
        {
            map.CollectObjects(visuals, camera, quality, direction, size, coarse, instances);
            OutdatedMaps.Add(map);
        }
    }

    /// <summary>The squares of the sun's shadow map that contain shadows.</summary>
    public ShadowGrid Grid => sun.Grid;

    /// <summary>Makes the next update draw all maps again. This is necessary when the camera changes.</summary>
    public void Invalidate() => frame = 0;

    public void PassTo(GlProgram program, bool hasShade)
    {
        program.SetUniform("shadeStrength", isOn ? 1f : 0f);
        sun.PassTo(program, 1);
        if (!hasShade) return;
        far.PassTo(program, 2);
        sky.PassTo(program, 3);
    }

    public void Dispose()
    {
        sun.Dispose();
        far.Dispose();
        sky.Dispose();
    }
}
