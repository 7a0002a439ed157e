/*
 * Moves a crewless ship along a straight line that the server describes by two points and two
 * times. Setup runs once after loading, and UpdateShip again for each later push. The position is
 * computed from server time rather than added up per frame, so clients agree on it. Death stops
 * the movement and removes the object.
 */
namespace Client;

/// <summary>A ship without a crew that crosses the sea as a target in the sea battle.</summary>
public sealed class TargetShip : AdvanceComponent
{
    /// <summary>How long the ship takes to sink, in seconds.</summary>
    public float DieAnimDuration = 1;

    /// <summary>How fast the ship turns, in degrees per second.</summary>
    public float RotateSpeed = 60;

    private Animator? shipAnimation;
    private Vector3 startPos;
    private Vector3 endPos;
    private Quaternion targetRot = Quaternion.Identity;
    private long startTime;
    private long endTime;
    private bool isRunning;

    public int Id { get; private set; }

    public long Uid { get; private set; }

    public bool IsDeath { get; private set; }

    /// <summary>
    /// UpdateShip has to come first, as it works out targetRot. Setting the rotation afterwards
    /// lets a new ship face its course at once instead of turning slowly.
    /// </summary>
    public void Setup(DefProto.TargetShip data)
    {
        (Id, Uid, IsDeath) = (data.Id, data.Uid, false);
        UpdateShip(data);
        Transform.Rotation = targetRot;
    }

    public void UpdateShip(DefProto.TargetShip data)
    {
        startPos = GetPositionAtSeaLevel(data.Transform?.Position);
        endPos = GetPositionAtSeaLevel(data.TargetPosition);
        (startTime, endTime) = (data.StartTime, data.EndTime);
        // Equal points give no direction to look in.
        targetRot = startPos == endPos ? Quaternion.Identity : Angle.Look(endPos - startPos);
        UpdatePosition();
        isRunning = startTime != endTime;
    }

    public void Death()
    {
        // OnFrame checks this flag, so the ship sinks where it was hit.
        IsDeath = true;
        if (shipAnimation is null)
        {
            Object.Destroy();
            return;
        }
        shipAnimation.SetTrigger("Die");
        // The delay is in milliseconds: 1 second becomes 1000.
        Object.DestroyAfter((int)(DieAnimDuration * 1000));
    }

    protected override void OnCreate()
    {
        shipAnimation = Object.GetBelow<Animator>();
        Transform.Position = new Vector3(0, SceneParkController.SeaLevelYAxis, 0);
    }

    protected override void OnFrame()
    {
        if (isRunning && !IsDeath) UpdatePosition();
    }

    private static Vector3 GetPositionAtSeaLevel(DefProto.Vector3? point) =>
        new(point?.X ?? 0, SceneParkController.SeaLevelYAxis, point?.Z ?? 0);

    private void UpdatePosition()
    {
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        // Share of the voyage done. From 1000 to 5000, a time of 2000 gives 1000 / 4000 = 0.25.
        // Clamping holds the ship at either end outside that span, and equal times give 0 to avoid
        // dividing by zero.
        var share = endTime == startTime ? 0 : Math.Clamp((float)(now - startTime) / (endTime - startTime), 0, 1);
        Transform.Position = Vector3.Lerp(startPos, endPos, share);
        Transform.Rotation = Angle.TurnTowards(Transform.Rotation, targetRot, RotateSpeed * World.Time.Delta);
        if (share >= 1) isRunning = false;
    }
}
