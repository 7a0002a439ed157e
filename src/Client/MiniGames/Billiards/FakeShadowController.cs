namespace Client;

/// <summary>
/// Shows a billiard ball's shadow. It also shows the white ball's trail, and a glow around balls that the player may aim at.
/// </summary>
public sealed class FakeShadowController : Component
{
    private const float ShadowOffset = 0.05f;

    public SceneObject shadow;

    /// <summary>The glow around a ball that the player may aim at. The white ball has none.</summary>
    public SceneObject? flicker;

    private SceneObject? trail;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    private LockZPosition Ball => field ??= Get<LockZPosition>()!;

    public void AddTrail(SceneObject newTrail)
    {
        RemoveTrail();
        trail = newTrail;
        newTrail.Transform.Position = Transform.Position;
    }

    public void RemoveTrail()
    {
        Util.DestroySceneObject(trail);
        trail = null;
    }

    protected override void OnDestroy() => RemoveTrail();

    protected override void OnAfterFrame()
    {
        shadow.IsActive = Ball.ballActive;
        if (Ball.ballActive) PlaceUnderBall(shadow, ShadowOffset, 0.16f);
        var isTarget = Ball.ballActive
            && Table.playersHaveTypes
            && Table.cueController is { isServer: true, ballsInMovement: false, movingWhiteBall: false }
            && Table.IsLegalTarget(Ball.BallNumber, ownTeam: true);
        if (flicker is { } mark)
        {
            mark.IsActive = isTarget;
            if (isTarget) PlaceUnderBall(mark, 0, 0.1f);
        }
        if (!Ball.ballActive) RemoveTrail();
        else if (trail is { } follows) follows.Transform.Position = Transform.Position;
    }

    /// <summary>Places a shadow or glow under the ball, and keeps it from rotating with the ball.</summary>
    private void PlaceUnderBall(SceneObject marker, float sideOffset, float depth)
    {
        var position = Transform.Position;
        var direction = position.DropZ() - BallTable.Center;
        if (direction != default) direction = Vector2.Normalize(direction) * sideOffset;
        marker.Transform.Position = position + new Vector3(direction + new Vector2(sideOffset, -sideOffset), depth);
        marker.Transform.Rotation = Quaternion.Identity;
    }
}
