namespace Mellowfig.Scripts.Effects;

/// <summary>Particles that fly off when a piece bursts. They have the piece's colour.</summary>
public sealed class SplashParticles : Component
{
    /// <summary>The particles' colour for each colour of pieces.</summary>
    public List<Color> colors = [];
    public Particles[] tinted = [];

    public void SetColor(int colorIndex)
    {
        var color = colors.Count > 0 ? colors[Math.Clamp(colorIndex, 0, colors.Count - 1)] : Color.White;
        foreach (var particles in tinted) particles.StartColor = color;
        Get<Animator>()?.Play("Burst");
    }
}
