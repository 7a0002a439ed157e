using System.Numerics;

namespace Engine;

/// <summary>A ribbon that goes through several points, and always faces the camera.</summary>
public sealed class LineInWorld : FlatVisual
{
    private readonly List<Ribbon.Point> drawn = [];

    public List<Vector3> Points { get; set; } = [];

    /// <summary>Whether the points are relative to the object. If not, they are positions in the world.</summary>
    public bool IsLocal { get; set; } = true;

    public bool IsClosed { get; set; }

    public float StartWidth { get; set; } = 0.1f;

    public float EndWidth { get; set; } = 0.1f;

    public Color StartColor { get; set; } = Color.White;

    public Color EndColor { get; set; } = Color.White;

    /// <summary>A picture that is stretched along the whole line.</summary>
    public Sprite? Picture { get; set; }

    internal override (Vector3 Center, float Radius) Bounds
    {
        get
        {
            if (Points.Count == 0) return default;
            var min = new Vector3(float.MaxValue);
            var max = new Vector3(float.MinValue);
            foreach (var point in Points)
            {
                var place = IsLocal ? Transform.ToWorld(point) : point;
                min = Vector3.Min(min, place);
                max = Vector3.Max(max, place);
            }
            return ((min + max) / 2, Vector3.Distance(min, max) / 2 + MathF.Max(StartWidth, EndWidth));
        }
    }

    internal override void AddQuads(QuadList quads, in Viewpoint view)
    {
        drawn.Clear();
        for (var i = 0; i < Points.Count; i++)
        {
            var share = Points.Count < 2 ? 0 : i / (Points.Count - 1f);
            drawn.Add(new Ribbon.Point(
                IsLocal ? Transform.ToWorld(Points[i]) : Points[i],
                float.Lerp(StartWidth, EndWidth, share),
                QuadList.PackColor(Color.Lerp(StartColor, EndColor, share))));
        }
        Ribbon.AddQuads(quads, view, Picture, drawn, IsClosed);
    }
}
