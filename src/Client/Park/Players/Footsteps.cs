namespace Client;

/// <summary>Plays the sounds of a character's steps, jumps and landings. The colour of the ground decides how a step sounds.</summary>
public sealed class Footsteps : Component
{
    private const float Earshot = 8;
    private const float Fall = 0.5f;
    private const float OwnDistance = 0.3f;
    private const float OthersVolume = 0.25f;

    /// <summary>Falling speed above which a character counts as being in the air, in units per second.</summary>
    private const float MinFallSpeed = 6;

    private float highest = float.MinValue;
    private float last;

    /// <summary>Plays the sound of a step. The animations for walking and running call this.</summary>
    public void Step()
    {
        if (Distance < Earshot) Play(Ground());
    }

    public void Jump() => Play("jump");

    /// <summary>Plays a sound when the character lands after a fall. This must be called in every frame.</summary>
    public void DetectLanding(bool isOnGround)
    {
        var height = Transform.Position.Y;
        // Check the falling speed as well, because a character who is thrown through the air may still count as being on the ground.
        isOnGround &= last - height < MinFallSpeed * World.Time.Delta;
        last = height;
        if (isOnGround && highest - height > Fall)
        {
            Play("land");
            Step();
        }
        highest = isOnGround ? height : MathF.Max(highest, height);
    }

    private float Distance => Vector3.Distance(World.Sounds.ListenerPosition, Transform.Position);

    private string Ground()
    {
        if (World.Visuals.FindGroundColor(Transform.Position, Object) is not { } color) return "step_stone";
        var (r, g, b, _) = color;
        if (r < b * 0.72f && g > b * 0.78f) return "step_water";
        if (g > r && g > b) return "step_grass";
        return r - b > 0.28f && r < 0.9f ? "step_wood" : "step_stone";
    }

    private void Play(string soundName)
    {
        // The steps of other characters are quieter, so that players can hear their own.
        if (Distance < OwnDistance) SoundManager.Instance.Play(soundName);
        else if (Distance < Earshot) SoundManager.Instance.Play(soundName, Earshot, Transform.Position, OthersVolume);
    }
}
