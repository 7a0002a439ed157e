namespace Client;

/// <summary>The controls at both sides of the table, which come in for the own turn and go out after it.</summary>
public sealed class MovingPlatforms : Component
{
    /// <summary>The controls, each with its way out beside it.</summary>
    public SceneObject[] platforms = [];
    public Vector3[] waysOut = [];
    public float moveSpeed = 5;

    private Vector3[] places = [];

    /// <summary>The controls are wanted.</summary>
    [NotASetting]
    public bool ok;

    protected override void OnCreate()
    {
        BilliardGameManager.Instance.movingPlatforms = this;
        places = [.. platforms.Select(platform => platform.Transform.LocalPosition)];
        for (var i = 0; i < platforms.Length; i++) platforms[i].Transform.LocalPosition += waysOut[i];
    }

    protected override void OnFrame()
    {
        for (var i = 0; i < platforms.Length; i++)
        {
            var goal = ok ? places[i] : places[i] + waysOut[i];
            var way = goal - platforms[i].Transform.LocalPosition;
            var most = moveSpeed * World.Time.Delta;
            if (way != default) platforms[i].Transform.LocalPosition = way.Length() <= most ? goal : platforms[i].Transform.LocalPosition + Vector3.Normalize(way) * most;
        }
    }
}
