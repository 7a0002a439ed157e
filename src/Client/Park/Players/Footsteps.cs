namespace Client;

/// <summary>Lets one hear somebody's feet. The ground sounds as it looks: lawns are green, water blue, planks brown.</summary>
public sealed class Footsteps : Component
{
    private const float Earshot = 8;
    private const float Fall = 0.5f;
    private const float Own = 0.3f;
    private const float OfOthers = 0.25f;

    /// <summary>Who comes down so fast, in metres a second, flies.</summary>
    private const float Plunge = 6;

    private float highest = float.MinValue;
    private float last;

    /// <summary>A foot meets the ground; the animations of walking and running call this.</summary>
    public void Step()
    {
        if (Distance < Earshot) Play(Ground());
    }

    public void Jump() => Play("jump");

    /// <summary>Notices when they come down from somewhere; called in each frame.</summary>
    public void Follow(bool isOnGround)
    {
        var height = Transform.Position.Y;
        // Whoever is thrown through the air was on the ground when they last walked.
        isOnGround &= last - height < Plunge * World.Time.Delta;
        last = height;
        if (isOnGround && highest - height > Fall)
        {
            Play("land");
            Step();
        }
        highest = isOnGround ? height : MathF.Max(highest, height);
    }

    private float Distance => Vector3.Distance(World.Sounds.Ears, Transform.Position);

    private string Ground()
    {
        if (World.Visuals.FindGround(Transform.Position, Object) is not { } color) return "step_stone";
        var (r, g, b, _) = color;
        if (r < b * 0.72f && g > b * 0.78f) return "step_water";
        if (g > r && g > b) return "step_grass";
        return r - b > 0.28f && r < 0.9f ? "step_wood" : "step_stone";
    }

    private void Play(string sound)
    {
        // A crowd must not drown the player's own feet.
        if (Distance < Own) SoundManager.Instance.Play(sound);
        else if (Distance < Earshot) SoundManager.Instance.Play(sound, Earshot, Transform.Position, OfOthers);
    }
}
