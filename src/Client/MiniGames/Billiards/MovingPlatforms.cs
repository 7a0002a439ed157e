namespace Client;

/// <summary>The controls at the sides of the billiards table. They slide in while the player may use the cue.</summary>
public sealed class MovingPlatforms : Component
{
    /// <summary>The controls that slide in. <see cref="waysOut"/> contains the offset at which each one is hidden.</summary>
    public SceneObject[] platforms = [];
    public Vector3[] waysOut = [];
    public float moveSpeed = 5;

    private Vector3[] places = [];

    /// <summary>Whether the player's team may prepare a shot now.</summary>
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
        var isCueFree = ok && SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { CanOperate: true };
        for (var i = 0; i < platforms.Length; i++)
        {
            var goal = isCueFree ? places[i] : places[i] + waysOut[i];
            var remaining = goal - platforms[i].Transform.LocalPosition;
            var maxStep = moveSpeed * World.Time.Delta;
            if (remaining != default)
            {
                platforms[i].Transform.LocalPosition = remaining.Length() <= maxStep
                    ? goal
                    : platforms[i].Transform.LocalPosition + Vector3.Normalize(remaining) * maxStep;
            }
        }
    }
}
