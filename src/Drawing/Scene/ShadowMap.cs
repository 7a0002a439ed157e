using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>A shadow map for the area near a camera. It stores how far light from one direction travels before it hits something.</summary>
/// <param name="name">The beginning of the map's names in the shaders, such as "sun" for sunMap and sunView.</param>
/// <param name="reach">Half the width of the area that the map covers.</param>
/// <param name="depth">How far the map extends in the direction of the light, in front of and behind its centre.</param>
internal sealed class ShadowMap(string name, float reach, float depth) : IDisposable
{
    /// <summary>Converts positions in a view, from -1 to 1, into positions on a map, from 0 to 1.</summary>
    private static readonly Matrix4x4 ToMap = Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    private readonly string mapName = name + "Map";
    private readonly string viewName = name + "View";

    /// <summary>The map's texture. It is empty at first, so there are no shadows.</summary>
    private PictureBuffer map = new(1, 1, hasColor: false);
    private Matrix4x4 matrix;

    /// <summary>The squares of the map that contain shadows. Only used on computers without a graphics card.</summary>
    public ShadowGrid Grid { get; } = new();

    /// <summary>The objects that cast shadows on the map.</summary>
    public SceneView View { get; } = new();

    /// <summary>Moves the map to the area in front of a camera, and collects the objects that cast shadows there.</summary>
    public void CollectObjects(
        Visuals visuals, Camera camera, QualityLevel quality, Vector3 direction, int size, bool isCoarse, InstanceBuffer instances)
    {
        if (map.Width != size || map.ComparesDepths != quality.LightsOnlyVertices)
        {
            map.Dispose();
            map = new PictureBuffer(size, size, hasColor: false, quality.LightsOnlyVertices);
        }
        var eye = camera.Transform.Position;
        var focus = eye + camera.Transform.Forward * MathF.Min(reach - 4, camera.Far / 2);
        var turn = Matrix4x4.CreateFromQuaternion(Angle.Look(direction));
        var back = Matrix4x4.Transpose(turn);
        // Move the map by whole texels. Otherwise, the edges of shadows would flicker as the camera moves.
        var seen = Vector3.Transform(focus, back);
        var texel = 2 * reach / size;
        back.Translation = -new Vector3(MathF.Round(seen.X / texel) * texel, MathF.Round(seen.Y / texel) * texel, seen.Z);
        matrix = back * Matrix4x4.CreateScale(1 / reach, 1 / reach, 1 / depth);
        if (quality.IsReduced) Grid.Begin(matrix * ToMap, reach);
        View.CollectShadowCasters(visuals, matrix, camera, direction * depth, isCoarse, quality.IsReduced ? Grid : null, instances);
    }

    public void Begin()
    {
        map.Begin();
        Gl.ClearTo(default);
    }

    /// <summary>Makes the map available to a shader program.</summary>
    public void PassTo(GlProgram program, int slot)
    {
        program.SetUniform(viewName, matrix * ToMap);
        program.SetTexture(mapName, slot, map.Depth);
    }

    public void Dispose() => map.Dispose();
}
