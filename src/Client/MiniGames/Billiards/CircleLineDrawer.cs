namespace Client;

/// <summary>Draws a circle at the end of the aiming line, where the white ball will first touch something.</summary>
public sealed class CircleLineDrawer : Component
{
    public int segments = 28;

    protected override void OnStart()
    {
        if (Get<LineInWorld>() is not { } line) return;
        line.Points.Clear();
        for (var i = 0; i <= segments; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.Tau * i / segments);
            line.Points.Add(new Vector3(sin, cos, 0) * 0.95f * BallTable.Radius);
        }
    }
}
