using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>Shows the cue on the billiards table, and lines that predict where the balls will roll.</summary>
public sealed partial class CueControllerTarnby
{
    private const float AimDepth = -3;
    private const float HitSpeed = 8;
    private const float ContactDistance = 0.3f;

    /// <summary>Contains all lines and circles that help with aiming.</summary>
    public SceneObject targetLine;
    public LineInWorld aimLine;

    /// <summary>Marks where the white ball will first touch something.</summary>
    public SceneObject circle;
    public LineInWorld circleOutline;
    public LineInWorld whitePath;
    public LineInWorld ballPath;

    /// <summary>Shown when the cue points at a ball that the current team isn't allowed to hit.</summary>
    public SceneObject wrongBall;

    /// <summary>Contains the cue on the power bar. Players pull this cue back to strike.</summary>
    public SceneObject powerCue;

    private SceneObject? currentCue;
    private SceneObject? currentCuePower;

    /// <summary>Whether the cue points at a ball that the current team is allowed to hit.</summary>
    [NotASetting] public bool ballCollideFirst { get; private set; }

    /// <summary>Points the cue at a position on the screen.</summary>
    public void RotateCueOnClick(Vector2 screenPosition)
    {
        if (!isServer || World.Visuals.MainCamera is not { } camera) return;
        var direction = camera.ToWorld(screenPosition, -camera.Transform.Position.Z).DropZ() - WhiteBallPosition;
        if (direction == default) return;
        var angles = cue.Transform.Angles;
        cue.Transform.Angles = angles with { Z = MathF.Atan2(-direction.Y, -direction.X) * Angle.ToDegrees };
        ResetCuePosition();
        BroadcastCueRotation();
    }

    /// <summary>The uid of the player whose cue the current team uses, or 0 if there is none.</summary>
    private long CueOwner => subGame?.CurrentRoundTeam?.PlayerUids.Find(uid => CueManager.Instance.GetPlayerUsedCueId(uid) != 0) ?? 0;

    internal void BroadcastCueRotation() => GameService.Instance.BilliardBroadcast(
        Relayed.ErotateCue, new BilliardsCustomData.Types.RotateCueParam { Rotation = cue.Transform.Rotation, OriginUid = OwnUid });

    public void HideAllControllers()
    {
        targetLine.IsActive = false;
        currentCue?.IsActive = false;
    }

    public void ShowAllControllers()
    {
        hasHideControllerOnWhiteBallMoving = false;
        if (ballsInMovement || subGame is not { CurrentGameEndData: null } game) return;
        targetLine.IsActive = true;
        if (isServer && Table.hasCueInHand) ShowWhiteBallMarker();
        ResetCuePosition();
        Util.DestroySceneObject(currentCue);
        currentCue = AttachCue(CueManager.Instance.GetPlayerUsedCueObj(CueOwner), cue, 2);
        currentCuePower ??= AttachCue(CueManager.Instance.GetCueObj(CueManager.DefaultCueId), powerCue, -5);
        if (currentCue is not null) UpdateAimingLines();
    }

    private static SceneObject? AttachCue(SceneObject? model, SceneObject holder, int drawingOrder)
    {
        if (model is null) return null;
        model.SetParent(holder);
        model.Transform.LocalPosition = Vector3.Zero;
        model.Transform.LocalRotation = Quaternion.Identity;
        CueManager.AddCueOrder(drawingOrder, model);
        return model;
    }

    private void UpdateAimingLines()
    {
        if (ballsInMovement || !targetLine.IsActive) return;
        var (from, direction) = (WhiteBallPosition, AimDirection);
        var contactPoint = from + direction * spawnBalls.Table.FindFirstContact(from, direction, out var ball);
        circle.Transform.Position = new Vector3(contactPoint, AimDepth);
        DrawLine(aimLine, from, contactPoint - direction * BallTable.Radius);
        ballCollideFirst = ball > 0 && Table.IsLegalTarget(ball, IsOwnTeamsTurn);
        wrongBall.IsActive = ball > 0 && !ballCollideFirst;
        circleOutline.Enabled = !wrongBall.IsActive;
        whitePath.Enabled = ballPath.Enabled = ballCollideFirst;
        if (ballCollideFirst) DrawPredictedPaths(direction, contactPoint, spawnBalls.Table.Balls[ball].Position);
    }

    /// <summary>Whether it's the turn of the player's own team, or of the left team for spectators.</summary>
    private bool IsOwnTeamsTurn =>
        isServer || subGame is { IsSpectator: true, LeftTeam: { } left } game && game.CurrentRoundTeamId == left.TeamId;

    /// <summary>Draws where the white ball and the target ball will roll after they collide.</summary>
    private void DrawPredictedPaths(Vector2 direction, Vector2 contactPoint, Vector2 targetBall)
    {
        var line = targetBall - contactPoint;
        var cut = MathF.Acos(Math.Clamp(Vector2.Dot(Vector2.Normalize(line), direction), -1, 1)) / (MathF.PI / 2);
        DrawPath(ballPath, targetBall, line * 4 * (1 - cut));
        var aside = new Vector2(line.Y, -line.X);
        if (Vector2.Dot(aside, direction) < 0) aside = -aside;
        DrawPath(whitePath, contactPoint, aside * 4 * cut);
    }

    /// <summary>Draws the path that a ball will take. Very short paths are left out, because they'd look like dots.</summary>
    private static void DrawPath(LineInWorld line, Vector2 start, Vector2 movement)
    {
        line.Enabled = movement.Length() > BallTable.Radius;
        DrawLine(line, start, start + movement);
    }

    private static void DrawLine(LineInWorld line, Vector2 start, Vector2 end) =>
        line.Points = [new Vector3(start, AimDepth), new Vector3(end, AimDepth)];

    /// <summary>Moves the cue towards the white ball at the start of a shot.</summary>
    private void AnimateStrike()
    {
        if (!shotAnimPlaying) return;
        var position = cue.Transform.Position;
        var target = WhiteBallPosition + AimDirection * ContactDistance;
        var step = HitSpeed * (0.5f + 0.5f * Math.Clamp(steps / 50f, 0, 1)) * World.Time.Delta;
        var remaining = target - position.DropZ();
        var next = remaining.Length() <= step ? target : position.DropZ() + Vector2.Normalize(remaining) * step;
        cue.Transform.Position = new Vector3(next, position.Z);
        if (Vector2.Distance(next, target) > 0.05f) return;
        shotAnimPlaying = false;
        HideAllControllers();
    }

    /// <summary>Gives the white ball the trail that belongs to the current team's cue.</summary>
    private void SetWhiteBallTrail()
    {
        if (Get<FakeShadowController>() is not { } shadow) return;
        shadow.RemoveTrail();
        var id = CueManager.Instance.GetPlayerUsedCueId(CueOwner);
        if (TableManager.Instance.GetBilliards_CueByID(id)?.TrailTemplate is { Length: > 0 } path
            && ResourceManager.Instance.LoadSceneObject(path) is { } trail)
            shadow.AddTrail(trail);
    }

    /// <summary>Shows the special effect of the current team's cue for a correctly potted ball.</summary>
    internal void ShowPotEffect(LockZPosition ball, Vector3 position)
    {
        if (subGame is not { } game
            || ball.BallNumber != 8 && Table.playersHaveTypes && ball.BallNumber < 8 != (Table.ownSolids == IsOwnTeamsTurn))
            return;
        if (ball.BallNumber == 8 && (Table.wasFault || !Table.HasPottedAllBalls(IsOwnTeamsTurn))) return;
        var id = CueManager.Instance.GetPlayerUsedCueId(CueOwner);
        if (TableManager.Instance.GetBilliards_CueByID(id)?.HoleTemplate is not { Length: > 0 } path
            || ResourceManager.Instance.LoadSceneObject(path) is not { } effect)
            return;
        effect.Transform.Position = position + new Vector3(0, 0, AimDepth);
        effect.DestroyAfter(3000);
    }
}
