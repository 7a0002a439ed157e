using System.Numerics;

namespace Engine;

/// <summary>A ribbon that a moving object leaves behind. It disappears after a while.</summary>
public sealed class Trail : FlatVisual
{
    /// <summary>Maximum distance between two frames, in units. An object that is farther away has jumped to another place.</summary>
    private const float MaxStep = 10;

    private readonly List<(Vector3 Position, float Age)> track = [];
    private readonly List<Ribbon.Point> drawn = [];

    /// <summary>Seconds until a part of the trail disappears.</summary>
    public float Seconds { get; set; } = 1;

    /// <summary>How far the object moves before a new point is added to the trail, in units.</summary>
    public float Spacing { get; set; } = 0.1f;

    public float StartWidth { get; set; } = 0.3f;

    public float EndWidth { get; set; }

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = new(1, 1, 1, 0);

    public Sprite? Picture { get; set; }

    internal override (Vector3 Center, float Radius) Bounds
    {
        get
        {
            var center = Transform.Position;
            var radius = 0f;
            foreach (var (position, _) in track) radius = MathF.Max(radius, Vector3.Distance(center, position));
            return (center, radius + StartWidth);
        }
    }

    internal override void Run(float deltaSeconds)
    {
        var gone = 0;
        for (var i = 0; i < track.Count; i++)
        {
            track[i] = track[i] with { Age = track[i].Age + deltaSeconds };
            if (track[i].Age > Seconds) gone = i + 1;
        }
        track.RemoveRange(0, gone);
        var place = Transform.Position;
        // Don't draw a line across the whole scene.
        if (track.Count > 0 && Vector3.Distance(track[^1].Position, place) > MaxStep) track.Clear();
        if (track.Count == 0 || Vector3.Distance(track[^1].Position, place) >= Spacing) track.Add((place, 0));
    }

    internal override void AddQuads(QuadList quads, in Viewpoint view)
    {
        drawn.Clear();
        foreach (var (position, age) in track) AddPoint(position, age / Seconds);
        AddPoint(Transform.Position, 0);
        Ribbon.AddQuads(quads, view, Picture, drawn, isClosed: false);
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        track.Clear();
    }

    private void AddPoint(Vector3 position, float ageFraction) => drawn.Add(new Ribbon.Point(
        position, float.Lerp(StartWidth, EndWidth, ageFraction), QuadList.PackColor(Color.Lerp(StartColor, EndColor, ageFraction))));
}
