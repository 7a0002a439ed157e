namespace Client;

/// <summary>A fireball that flies to its target on a random, jagged path.</summary>
public sealed class FireBall : Component
{
    /// <summary>Shortest section of the path that is bent, as a share of the whole path's length.</summary>
    private const float MinBentShare = 0.2f;

    private readonly List<Vector3> m_PointList = [];
    private Vector3 m_AxisX;
    private float m_OriLength;
    private float totalTime;
    private double? startTime;

    [NotASetting]
    public Vector3 target { get; set; }

    [NotASetting]
    public float speed { get; set; } = 1;

    [NotASetting]
    public Random random { get; set; } = null!;

    [NotASetting]
    public Action<FireBall, Vector3>? callback { get; set; }

    public void Show()
    {
        Object.IsActive = true;
        startTime = World.Time.RealNow;
    }

    protected override void OnStart()
    {
        var start = Transform.Position;
        var end = target with { Z = start.Z };
        m_OriLength = Vector3.Distance(start, end);
        totalTime = m_OriLength / speed;
        m_AxisX = Maths.Normalize(Vector3.Cross(Maths.Normalize(end - start), Vector3.UnitZ));
        m_PointList.Add(start);
        RandomPoint(start, end, m_OriLength);
        m_PointList.Add(end);
    }

    protected override void OnFrame()
    {
        if (startTime is not { } start) return;
        var elapsed = (float)(World.Time.RealNow - start);
        if (elapsed <= totalTime && totalTime > 0)
        {
            Transform.Position = Util.Bezier_interpolation_func(elapsed / totalTime, m_PointList, m_PointList.Count);
            return;
        }
        Transform.Position = target;
        startTime = null;
        callback?.Invoke(this, target);
    }

    /// <summary>Adds a random bend near the middle of a section of the path, then does the same for both halves.</summary>
    private void RandomPoint(Vector3 sectionStart, Vector3 sectionEnd, float sectionLength)
    {
        if (sectionLength < MinBentShare * m_OriLength || m_OriLength == 0) return;
        var (along, aside) = (random.Next(20, 80), random.Next(-30, 30));
        var middle = sectionStart + Maths.Normalize(sectionEnd - sectionStart) * (along / 100f * sectionLength) + m_AxisX
            * (aside / 100f * sectionLength);
        RandomPoint(sectionStart, middle, Vector3.Distance(sectionStart, middle));
        m_PointList.Add(middle);
        RandomPoint(middle, sectionEnd, Vector3.Distance(middle, sectionEnd));
    }
}
