using System.Numerics;

namespace Client;

/// <summary>The visible figure of a character. It moves smoothly when the character is put on a seat, for example.</summary>
public sealed class AvatarObject : Component
{
    private const float MinMoveTime = 0.4f;

    /// <summary>How fast the figure moves over long distances, in units per second.</summary>
    private const float Speed = 11;

    /// <summary>If the new position is farther away than this, in units, the figure appears there at once.</summary>
    private const float MaxMoveDistance = 7;

    private const float Hop = 0.22f;

    private Vector3 start;
    private Quaternion startRotation;
    private float done = 1;
    private Animator? animator;
    private SceneObject? hands;

    [NotASetting]
    public Player? Player { get; set; }

    /// <summary>How far the figure is from the character's real position, while it moves to a seat or sits on a carousel horse.</summary>
    public Vector3 OffsetFromPlayer => done < 1 ? RemainingOffset : Transform.Position - Object.Parent!.Transform.Position;

    private Vector3 RemainingOffset => start * (1 - SmoothProgress);

    /// <summary>How much of the way the figure has covered, from 0 to 1. It starts and stops gently.</summary>
    private float SmoothProgress => done * done * (3 - 2 * done);

    public void AnimateFrom(Vector3 position, Quaternion rotation)
    {
        start = position - Object.Parent!.Transform.Position;
        startRotation = rotation;
        if (start.Length() is < 0.05f or > MaxMoveDistance) return;
        done = 0;
        Show();
    }

    /// <summary>Skips the figure's movement to its new position.</summary>
    public void Arrive()
    {
        done = 1;
        Show();
    }

    public void Shoot() => Player?.Shoot();

    public void ShootIdle() => Player?.ShootIdle();

    protected override void OnCreate() => (animator, hands) = (Get<Animator>(), Object.FindBelow("Eliminate"));

    protected override void OnFrame()
    {
        animator?.SetBool("Carry", hands is { Children.Count: > 0 } && animator.GetStateName() != "Throw");
        if (done >= 1) return;
        done = MathF.Min(done + World.Time.Delta / MathF.Max(start.Length() / Speed, MinMoveTime), 1);
        Show();
    }

    private void Show()
    {
        var place = Object.Parent!.Transform;
        Transform.Position = place.Position + RemainingOffset + new Vector3(0, Hop * MathF.Sin(MathF.PI * done), 0);
        Transform.Rotation = Quaternion.Slerp(startRotation, place.Rotation, SmoothProgress);
    }
}
