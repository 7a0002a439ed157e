using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;
using Stage = DefProto.BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage;

namespace Client;

/// <summary>Lets the player move the white ball by hand, as the rules allow after a foul by the opponents.</summary>
public sealed partial class CueControllerTarnby : IPointerDown, IPointerHeld, IPointerUp
{
    /// <summary>Marks the white ball while the player may move it.</summary>
    public SceneObject ballHand;

    /// <summary>Shows where the white ball may be placed before the first shot of the match.</summary>
    public SceneObject whiteBallLimits;
    public SceneObject WhiteBallLimitLeft;
    public SceneObject WhiteBallLimitRight;
    public SceneObject WhiteBallLimitBottom;
    public SceneObject WhiteBallLimitUp;

    /// <summary>The top of the area in which the white ball may be placed before the first shot of the match.</summary>
    public SceneObject WhiteBallLimitUp1;

    /// <summary>Receives the player's clicks and drags while they may move the white ball.</summary>
    public Collider handle;

    [NotASetting] public bool movingWhiteBall;

    private readonly CueRequest cueRequest = new();
    private bool hasHideControllerOnWhiteBallMoving;

    /// <summary>Where the player wants to place the white ball.</summary>
    private Vector2 wish;

    public void OnPointerDown(PointerEvent pointer)
    {
        if (cueRequest.HasWaitingAction || !Table.hasCueInHand || !isServer || ballsInMovement || shouldShot
            || subGame is not { CanOperate: true })
            return;
        ballHand.IsActive = false;
        HideAllControllers();
        movingWhiteBall = true;
        wish = WhiteBallPosition;
        whiteBallLimits.IsActive = !Table.ballsStriked;
        cueRequest.Send();
        BroadcastWhiteBallMove(Stage.Start);
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        if (!movingWhiteBall || cueRequest.HasWaitingAction || World.Visuals.MainCamera is not { } camera) return;
        var pointed = camera.ToWorld(pointer.Position, Transform.Position.Z - camera.Transform.Position.Z);
        var top = (Table.ballsStriked ? WhiteBallLimitUp : WhiteBallLimitUp1).Transform.Position.Y;
        wish = new Vector2(
            Math.Clamp(pointed.X, WhiteBallLimitLeft.Transform.Position.X, WhiteBallLimitRight.Transform.Position.X),
            Math.Clamp(pointed.Y, WhiteBallLimitBottom.Transform.Position.Y, top));
        PlaceWhiteBall();
    }

    public void OnPointerUp(PointerEvent pointer) => cueRequest.RunAfterAnswer(() =>
    {
        if (!movingWhiteBall) return;
        PlaceWhiteBall();
        StopDraggingWhiteBall();
        GameService.Instance.BilliardEndOperate();
    });

    public void OnMoveWhiteBall(BilliardsCustomData.Types.MoveWhiteBallParam remoteMove)
    {
        switch (remoteMove.Stage)
        {
            case Stage.Start:
                whiteBallLimits.IsActive = !remoteMove.BallsStriked;
                HideCueWhileWhiteBallMoves();
                break;
            case Stage.Moving:
                WhiteBall.PlaceOnTable(((Vector3)remoteMove.Position).DropZ());
                if (!hasHideControllerOnWhiteBallMoving) HideCueWhileWhiteBallMoves();
                break;
            case Stage.End:
                whiteBallLimits.IsActive = false;
                ShowAllControllers();
                break;
        }
    }

    /// <summary>Stops the player from dragging the white ball, for example because their time has run out.</summary>
    internal void StopDraggingWhiteBall()
    {
        whiteBallLimits.IsActive = false;
        if (!movingWhiteBall) return;
        movingWhiteBall = false;
        ShowAllControllers();
        if (Table.hasCueInHand) ShowWhiteBallMarker();
        BroadcastWhiteBallMove(Stage.End);
    }

    /// <summary>Shows the cue again after another player has moved the white ball.</summary>
    internal void OnOtherPlayerMovedWhiteBall()
    {
        if (!hasHideControllerOnWhiteBallMoving) return;
        whiteBallLimits.IsActive = false;
        ShowAllControllers();
    }

    private void PlaceWhiteBall()
    {
        if (!Table.hasCueInHand || !isServer || !cueRequest.IsGranted || wish == WhiteBallPosition
            || !spawnBalls.Table.IsFreeForWhiteBall(wish))
            return;
        WhiteBall.PlaceOnTable(wish);
        BroadcastWhiteBallMove(Stage.Moving);
    }

    private void BroadcastWhiteBallMove(Stage dragStage) =>
        GameService.Instance.BilliardBroadcast(Relayed.EmoveWhiteBall, new BilliardsCustomData.Types.MoveWhiteBallParam
        {
            Stage = dragStage,
            Position = dragStage == Stage.Moving ? Transform.Position : null,
            BallsStriked = dragStage == Stage.Start && Table.ballsStriked,
            OriginUid = OwnUid,
        });

    private void HideCueWhileWhiteBallMoves()
    {
        ballHand.IsActive = false;
        HideAllControllers();
        hasHideControllerOnWhiteBallMoving = true;
    }

    private void ShowWhiteBallMarker()
    {
        ballHand.IsActive = true;
        ballHand.Transform.Position = new Vector3(WhiteBallPosition, ballHand.Transform.Position.Z);
    }

    private void UpdateWhiteBallDragging()
    {
        handle.Enabled = Table.hasCueInHand && isServer && !ballsInMovement;
        if (!Table.hasCueInHand && ballHand.IsActive) ballHand.IsActive = false;
    }
}
