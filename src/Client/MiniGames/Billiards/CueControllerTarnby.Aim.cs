using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>Shows the cue on the billiards table, and lines that predict where the balls will roll.</summary>
public sealed partial class CueControllerTarnby
{
    private const float AimDepth = -3;
    private const float HitSpeed = 8;
    private const float Contact = 0.3f;

    /// <summary>Contains all lines and circles that help with aiming.</summary>
    public SceneObject targetLine;
    public LineInWorld aimLine;

    /// <summary>Marks where the white ball will first touch something.</summary>
    public SceneObject circle;
    public LineInWorld circleOutline;
    public LineInWorld whitePath;
    public LineInWorld ballPath;

    /// <summary>Warns that the player is aiming at a ball that they aren't allowed to hit.</summary>
    public SceneObject wrongBall;

    /// <summary>Holds the cue on the power bar, which the player pulls back to strike.</summary>
    public SceneObject powerCue;

    private SceneObject? currentCue;
    private SceneObject? currentCuePower;

    /// <summary>Whether the player is aiming at a ball that they are allowed to hit.</summary>
    [NotASetting] public bool ballCollideFirst { get; private set; }

    /// <summary>Points the cue at a position on the screen.</summary>
    public void RotateCueOnClick(Vector2 screen)
    {
        if (!isServer || World.Visuals.Main is not { } camera) return;
        var way = camera.ToWorld(screen, -camera.Transform.Position.Z).Flat() - WhitePlace;
        if (way == default) return;
        var angles = cue.Transform.Angles;
        cue.Transform.Angles = angles with { Z = MathF.Atan2(-way.Y, -way.X) * Angle.ToDegrees };
        ResetCuePosition();
        TellRotation();
    }

    /// <summary>A member of the current team whose cue can be found, or 0. Any member will do, because teammates share a cue.</summary>
    private long CueOwner => subGame?.CurrentRoundTeam?.PlayerUids.Find(uid => CueManager.Instance.GetPlayerUsedCueId(uid) != 0) ?? 0;

    internal void TellRotation() => GameService.Instance.BilliardBroadcast(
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
        if (isServer && Table.hasCueInHand) ShowBallHand();
        ResetCuePosition();
        Util.DestroySceneObject(currentCue);
        currentCue = Lay(CueManager.Instance.GetPlayerUsedCueObj(CueOwner), cue, 2);
        currentCuePower ??= Lay(CueManager.Instance.GetCueObj(CueManager.DefaultCueId), powerCue, -5);
        if (currentCue is not null) UpdateAim();
    }

    private static SceneObject? Lay(SceneObject? model, SceneObject holder, int order)
    {
        if (model is null) return null;
        model.SetParent(holder);
        model.Transform.LocalPosition = Vector3.Zero;
        model.Transform.LocalRotation = Quaternion.Identity;
        CueManager.AddCueOrder(order, model);
        return model;
    }

    private void UpdateAim()
    {
        if (ballsInMovement || !targetLine.IsActive) return;
        var (from, way) = (WhitePlace, AimWay);
        var touch = from + way * spawnBalls.Table.Aim(from, way, out var ball);
        circle.Transform.Position = new Vector3(touch, AimDepth);
        Draw(aimLine, from, touch - way * BallTable.Radius);
        ballCollideFirst = ball > 0 && Table.IsTarget(ball, IsOwnSide);
        wrongBall.IsActive = ball > 0 && !ballCollideFirst;
        circleOutline.Enabled = !wrongBall.IsActive;
        whitePath.Enabled = ballPath.Enabled = ballCollideFirst;
        if (ballCollideFirst) DrawPaths(way, touch, spawnBalls.Table.Balls[ball].Position);
    }

    /// <summary>Whether it's the turn of the player's own team, or of the left team for spectators.</summary>
    private bool IsOwnSide =>
        isServer || subGame is { IsSpectator: true, LeftTeam: { } left } game && game.CurrentRoundTeamId == left.TeamId;

    /// <summary>Draws where both balls will roll after the hit. The more central the hit, the further the target ball rolls.</summary>
    private void DrawPaths(Vector2 way, Vector2 touch, Vector2 ball)
    {
        var line = ball - touch;
        var cut = MathF.Acos(Math.Clamp(Vector2.Dot(Vector2.Normalize(line), way), -1, 1)) / (MathF.PI / 2);
        DrawWay(ballPath, ball, line * 4 * (1 - cut));
        var aside = new Vector2(line.Y, -line.X);
        if (Vector2.Dot(aside, way) < 0) aside = -aside;
        DrawWay(whitePath, touch, aside * 4 * cut);
    }

    /// <summary>Draws the path that a ball will take. Very short paths are left out, because they'd look like dots.</summary>
    private static void DrawWay(LineInWorld line, Vector2 ball, Vector2 way)
    {
        line.Enabled = way.Length() > BallTable.Radius;
        Draw(line, ball, ball + way);
    }

    private static void Draw(LineInWorld line, Vector2 from, Vector2 to) =>
        line.Points = [new Vector3(from, AimDepth), new Vector3(to, AimDepth)];

    /// <summary>Moves the cue towards the white ball at the start of a shot.</summary>
    private void PlayStroke()
    {
        if (!shotAnimPlaying) return;
        var at = cue.Transform.Position;
        var target = WhitePlace + AimWay * Contact;
        var way = HitSpeed * (0.5f + 0.5f * Math.Clamp(steps / 50f, 0, 1)) * World.Time.Delta;
        var left = target - at.Flat();
        var next = left.Length() <= way ? target : at.Flat() + Vector2.Normalize(left) * way;
        cue.Transform.Position = new Vector3(next, at.Z);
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

    /// <summary>Shows the special effect of the current team's cue when the team pots one of its balls.</summary>
    internal void ShowPotEffect(LockZPosition ball, Vector3 place)
    {
        if (subGame is not { } game
            || ball.BallNumber != 8 && Table.playersHaveTypes && ball.BallNumber < 8 != (Table.ownSolids == IsOwnSide))
            return;
        if (ball.BallNumber == 8 && (Table.wasFault || !Table.IsCleared(IsOwnSide))) return;
        var id = CueManager.Instance.GetPlayerUsedCueId(CueOwner);
        if (TableManager.Instance.GetBilliards_CueByID(id)?.HoleTemplate is not { Length: > 0 } path
            || ResourceManager.Instance.LoadSceneObject(path) is not { } effect)
            return;
        effect.Transform.Position = place + new Vector3(0, 0, AimDepth);
        effect.DestroyAfter(3000);
    }
}
