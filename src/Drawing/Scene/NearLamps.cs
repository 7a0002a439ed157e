using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>The lamps that light up what one camera sees. Only the nearest ones are used.</summary>
internal sealed class NearLamps
{
    /// <summary>The maximum number of lamps that the shaders can handle.</summary>
    public const int MaxLamps = 6;

    // The distance in units over which a lamp fades out before a nearer lamp replaces it.
    private const float FadeDistance = 6;

    private readonly List<(float Distance, Lamp Lamp)> found = [];
    private readonly Vector4[] places = new Vector4[MaxLamps];
    private readonly Vector4[] lights = new Vector4[MaxLamps];

    public void SelectNearest(List<Lamp> lamps, Vector3 position)
    {
        found.Clear();
        foreach (var lamp in lamps) found.Add((Vector3.Distance(lamp.Transform.Position, position), lamp));
        found.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        var end = found.Count > MaxLamps ? found[MaxLamps].Distance : float.MaxValue;
        for (var i = 0; i < Math.Min(found.Count, MaxLamps); i++)
        {
            var (distance, lamp) = found[i];
            places[i] = new Vector4(lamp.Transform.Position, lamp.Reach);
            lights[i] = new Vector4(lamp.Light.R, lamp.Light.G, lamp.Light.B, 0) * lamp.Brightness
                * Math.Clamp((end - distance) / FadeDistance, 0, 1);
        }
    }

    public void PassTo(GlProgram program)
    {
        program.SetUniform("lamps", Math.Min(found.Count, MaxLamps));
        if (found.Count == 0) return;
        program.SetUniform("lampPlaces", places);
        program.SetUniform("lampLights", lights);
    }
}
