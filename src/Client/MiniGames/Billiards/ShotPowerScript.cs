using DefProto;
using Color = Engine.Color;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>The power bar in billiards. Players pull back its handle to choose the power of a shot, and let go to strike.</summary>
public sealed class ShotPowerScript : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const int MaxSteps = 50;
    private const float CuePullFactor = 0.5f;

    /// <summary>The handle that the player pulls back.</summary>
    public SceneObject handle;

    /// <summary>The handle's position when the player isn't pulling it. <see cref="posEnd"/> is its position at full power.</summary>
    public SceneObject rest;
    public SceneObject posEnd;

    /// <summary>The coloured bar that grows with the power of the shot.</summary>
    public Model shotColorIndicator;

    /// <summary>The cue on the table, which moves back with the handle.</summary>
    public SceneObject cueMain;
    public CueControllerTarnby cueScript;

    private readonly CueRequest cueRequest = new();
    private bool mouseDown;
    private float initYPos;
    private Vector3 initMainCuePos;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    /// <summary>Whether the player has struck at least once, and doesn't need instructions any more.</summary>
    public bool HasStruck { get; private set; }

    /// <summary>How far the handle is pulled, from 0 to 1.</summary>
    public float Power =>
        MathF.Abs(handle.Transform.Position.Y - rest.Transform.Position.Y)
            / MathF.Abs(posEnd.Transform.Position.Y - rest.Transform.Position.Y);

    private bool CanPull => cueScript is { isServer: true, ballsInMovement: false } && Game is { CanOperate: true };

    private int Steps => (int)(Power * MaxSteps + 0.001f);

    public void OnPointerDown(PointerEvent pointer)
    {
        if (cueRequest.HasWaitingAction) return;
        if (cueScript is not { isServer: true, ballsInMovement: false, shouldShot: false } || Game is not { CanOperate: true }) return;
        cueScript.ResetCuePosition();
        cueRequest.Send();
        mouseDown = true;
        initYPos = GetPointerY(pointer);
        initMainCuePos = cueMain.Transform.Position;
        BilliardGameManager.Instance.ballHand?.IsActive = false;
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        if (!mouseDown || cueRequest.HasWaitingAction || !CanPull) return;
        var (top, bottom) = (rest.Transform.Position, posEnd.Transform.Position.Y);
        handle.Transform.Position = top with { Y = Math.Clamp(top.Y + GetPointerY(pointer) - initYPos, bottom, top.Y) };
        var pull = (top.Y - handle.Transform.Position.Y) * CuePullFactor;
        cueMain.Transform.Position = initMainCuePos - new Vector3(cueScript.AimDirection * pull, 0);
        ShowPower();
        if (cueRequest.IsGranted)
        {
            GameService.Instance.BilliardBroadcast(
                Relayed.EmoveCue,
                new BilliardsCustomData.Types.MoveCueParam { Position = cueMain.Transform.Position, OriginUid = DataManager.Instance.uid });
        }
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        if (Steps >= 1) cueRequest.RunAfterAnswer(OnHandleReleased);
        else OnHandleReleased();
    }

    /// <summary>Puts the cue and the handle back without striking.</summary>
    public void resetCue()
    {
        if (!mouseDown) return;
        MoveHandleToRest();
        cueMain.Transform.Position = initMainCuePos;
    }

    public void deactivate() => mouseDown = false;

    protected override void OnStart() => MoveHandleToRest();

    private void OnHandleReleased()
    {
        if (!mouseDown) return;
        mouseDown = false;
        var steps = Steps;
        if (!CanPull || BilliardGameManager.Instance.stopTimer) cueMain.Transform.Position = initMainCuePos;
        else if (steps >= 1 && cueRequest.IsGranted) Shoot(steps);
        else cueScript.ResetCuePosition();
        MoveHandleToRest();
        // After a shot, keep the cue until it has hit the ball, so that no teammate can take it.
        if (!cueScript.shouldShot) GameService.Instance.BilliardEndOperate();
    }

    private void Shoot(int powerSteps)
    {
        BilliardGameManager.Instance.movingPlatforms?.ok = false;
        HasStruck = true;
        cueScript.steps = powerSteps;
        cueScript.shouldShot = cueScript.shotAnimPlaying = cueScript.isSelfShotting = true;
        GameService.Instance.BilliardBroadcast(
            Relayed.EshotForce,
            new BilliardsCustomData.Types.ShotForceParam { HitForce = powerSteps, OriginUid = DataManager.Instance.uid });
    }

    private void MoveHandleToRest()
    {
        handle.Transform.Position = rest.Transform.Position;
        ShowPower();
    }

    private void ShowPower()
    {
        var power = Power;
        shotColorIndicator.Transform.LocalScale = new Vector3(1, MathF.Max(power, 0.001f), 1);
        shotColorIndicator.Color = Color.Lerp(new Color(1, 0.85f, 0.35f), new Color(1, 0.3f, 0.3f), power);
    }

    private float GetPointerY(PointerEvent pointer) => World.Visuals.MainCamera?.ToWorld(pointer.Position, 0).Y ?? 0;
}
