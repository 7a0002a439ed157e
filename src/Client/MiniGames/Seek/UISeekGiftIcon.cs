namespace Client;

/// <summary>
/// Shows that the player can give a gift after this level. The icon appears on a found item, and then flies to its fixed position.
/// </summary>
public sealed class UISeekGiftIcon : Component
{
    private const float m_Speed = 10;

    public SceneObject staticIcon;
    public SceneObject flyIcon;

    private Vector3 m_StartPos;
    private double m_StartTime;
    private double totalTime;
    private Action? m_CallBack;
    private bool isFlying;

    /// <summary>Shows the icon on a found item, and then lets it fly to its fixed position.</summary>
    /// <param name="from">The item's position in the world, or null to show the icon at its fixed position right away.</param>
    public void Show(Vector3? from, Action onArrived)
    {
        if (from is not { } start)
        {
            staticIcon.IsActive = true;
            onArrived();
            return;
        }
        (m_StartPos, m_CallBack, isFlying) = (start, onArrived, false);
        flyIcon.Transform.Position = start;
        flyIcon.IsActive = true;
        Get<Animator>()!.Play("Found");
    }

    /// <summary>Called by the animation when the icon has been visible for a moment.</summary>
    public void Fly()
    {
        (m_StartTime, isFlying) = (World.Time.RealNow, true);
        totalTime = Vector3.Distance(staticIcon.Transform.Position, m_StartPos) / m_Speed;
    }

    public void Hide()
    {
        staticIcon.IsActive = flyIcon.IsActive = false;
        (m_CallBack, isFlying) = (null, false);
    }

    protected override void OnStart()
    {
        if (m_CallBack is null) flyIcon.IsActive = false;
    }

    protected override void OnFrame()
    {
        if (!isFlying || m_CallBack is not { } arrived) return;
        var share = totalTime > 0 ? (World.Time.RealNow - m_StartTime) / totalTime : 1;
        flyIcon.Transform.Position = Vector3.Lerp(m_StartPos, staticIcon.Transform.Position, (float)Math.Clamp(share, 0, 1));
        if (share < 1) return;
        (m_CallBack, isFlying) = (null, false);
        flyIcon.IsActive = false;
        staticIcon.IsActive = true;
        arrived();
    }
}
