using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>How far light from one direction comes around the place that a camera looks at.</summary>
/// <param name="name">What the shaders call it: NAMEMap and NAMEView.</param>
/// <param name="reach">Half the width of the ground that it covers.</param>
/// <param name="depth">How far before the place the light's view begins, and how far behind it ends.</param>
internal sealed class ShadowMap(string name, float reach, float depth) : IDisposable
{
    /// <summary>From a view, -1 to 1, to places on a map, 0 to 1.</summary>
    private static readonly Matrix4x4 ToMap = Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    private readonly string mapName = name + "Map";
    private readonly string viewName = name + "View";

    /// <summary>An empty one keeps no light away.</summary>
    private PictureBuffer map = new(1, 1, hasColor: false);
    private Matrix4x4 matrix;

    /// <summary>Where it does; for machines without a graphics card.</summary>
    public ShadeGrid Grid { get; } = new();

    /// <summary>What throws its shadow on the map.</summary>
    public SceneView View { get; } = new();

    /// <summary>Looks at the place that a camera sees best.</summary>
    public void Gather(
        Visuals visuals, Camera camera, QualityLevel quality, Vector3 direction, int size, bool isCoarse, InstanceBuffer instances)
    {
        if (map.Width != size || map.IsCompared != quality.IsSimple)
        {
            map.Dispose();
            map = new PictureBuffer(size, size, hasColor: false, quality.IsSimple);
        }
        var eye = camera.Transform.Position;
        var focus = eye + camera.Transform.Forward * MathF.Min(reach - 4, camera.Far / 2);
        var turn = Matrix4x4.CreateFromQuaternion(Angle.Look(direction));
        var back = Matrix4x4.Transpose(turn);
        // Whole texels, or the edges of shadows would creep as the camera moves.
        var seen = Vector3.Transform(focus, back);
        var texel = 2 * reach / size;
        back.Translation = -new Vector3(MathF.Round(seen.X / texel) * texel, MathF.Round(seen.Y / texel) * texel, seen.Z);
        matrix = back * Matrix4x4.CreateScale(1 / reach, 1 / reach, 1 / depth);
        if (quality.IsThin) Grid.Begin(matrix * ToMap, reach);
        View.GatherShadows(visuals, matrix, camera, direction * depth, isCoarse, quality.IsThin ? Grid : null, instances);
    }

    public void Begin()
    {
        map.Begin();
        Gl.ClearTo(default);
    }

    /// <summary>Gives the map to a program, as it was drawn last.</summary>
    public void Set(GlProgram program, int slot)
    {
        program.Set(viewName, matrix * ToMap);
        program.SetTexture(mapName, slot, map.Depth);
    }

    public void Dispose() => map.Dispose();
}
