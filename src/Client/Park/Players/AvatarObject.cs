using System.Numerics;

namespace Client;

/// <summary>
/// Brings what the animations of a person call to whoever they belong to, and shows them on their way: a seat takes the
/// player at once, while the figure still comes from where it stood.
/// </summary>
public sealed class AvatarObject : Component
{
    private const float ShortestTime = 0.4f;

    /// <summary>Metres a second on a long way.</summary>
    private const float Speed = 11;

    /// <summary>Nobody is seen on the way from farther off: they came with a ride or joined while sitting.</summary>
    private const float LongestWay = 7;

    private const float Hop = 0.22f;

    private Vector3 start;
    private Quaternion startRotation;
    private float done = 1;
    private Animator? animator;
    private SceneObject? hands;

    [NotASetting]
    public Player? Player { get; set; }

    /// <summary>How far the figure is from the place where its player is: on its way there, or on a horse of the carousel.</summary>
    public Vector3 Behind => done < 1 ? WayLeft : Transform.Position - Object.Parent!.Transform.Position;

    private Vector3 WayLeft => start * (1 - Share);

    /// <summary>How much of the way is behind it: it sets out and arrives gently.</summary>
    private float Share => done * done * (3 - 2 * done);

    public void ComeFrom(Vector3 place, Quaternion rotation)
    {
        start = place - Object.Parent!.Transform.Position;
        startRotation = rotation;
        if (start.Length() is < 0.05f or > LongestWay) return;
        done = 0;
        Show();
    }

    /// <summary>Is there at once, for a camera that already looks at the place.</summary>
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
        animator?.SetBool("Carry", hands is { Children.Count: > 0 } && animator.StateName() != "Throw");
        if (done >= 1) return;
        done = MathF.Min(done + World.Time.Delta / MathF.Max(start.Length() / Speed, ShortestTime), 1);
        Show();
    }

    private void Show()
    {
        var place = Object.Parent!.Transform;
        Transform.Position = place.Position + WayLeft + new Vector3(0, Hop * MathF.Sin(MathF.PI * done), 0);
        Transform.Rotation = Quaternion.Slerp(startRotation, place.Rotation, Share);
    }
}
