using SimpleTweenFramework;

namespace Client;

/// <summary>A brick in the bridge race. It lies on the ground, on a racer's back or in a bridge.</summary>
public sealed class BridgeRaceBrick : AdvanceComponent
{
    private const float FlightTime = 0.25f;
    private const double RetryTime = 2;

    public enum BrickState
    {
        NONE = 0,
        GROUND = 1,
        BACK = 2,
        BRIDGE = 3,
    }

    [NotASetting]
    public BrickState state { get; private set; }

    /// <summary>The server's ID of a brick on the ground, or 0 for bricks on backs and bridges.</summary>
    [NotASetting]
    public long brickId { get; private set; }

    /// <summary>The team whose colour the brick has, or 0 if it belongs to no team.</summary>
    [NotASetting]
    public int teamID { get; private set; }

    [NotASetting]
    public int levelID { get; private set; }

    [NotASetting]
    public bool inCollecting { get; private set; }

    /// <summary>The time of a racer's last request for this brick, in seconds of real time.</summary>
    [NotASetting]
    public double tryCollectTime { get; private set; } = -RetryTime * 2;

    public static BridgeRaceBrick? CreateBrick(int teamID)
    {
        if (ResourceManager.Instance.LoadSceneObject($"{SubGameBridgeRace.Folder}Box0{teamID}") is not { } loaded) return null;
        var brick = loaded.Add<BridgeRaceBrick>();
        brick.teamID = teamID;
        return brick;
    }

    public void SetData(BrickState state, long brickId, int levelID, Vector3 pos)
    {
        (this.state, this.brickId, this.levelID) = (state, brickId, levelID);
        Transform.LocalPosition = pos;
    }

    /// <summary>Attaches the brick to a racer's back or to a bridge.</summary>
    public void AttachTo(SceneObject? parent, BrickState state, Vector3 position)
    {
        Object.SetParent(parent);
        Transform.LocalRotation = Quaternion.Identity;
        SetData(state, brickId, levelID, position);
    }

    public void SetOpacity(float opacity)
    {
        if (Object.Get<Model>() is { } model) model.Color = model.Color with { A = opacity };
    }

    public bool CanCollect() => state == BrickState.GROUND && !inCollecting && World.Time.RealNow - tryCollectTime > RetryTime;

    public void TryCollect() => tryCollectTime = World.Time.RealNow;

    /// <summary>Shows the brick flying to the racer who has picked it up.</summary>
    public void CollectToPlayer(BridgeRacePlayer player)
    {
        inCollecting = true;
        if (player.isSelf) SubGameBridgeRace.PlaySound("Pick");
        SimpleTween.Instance.FollowTarget(Transform, player.Transform, FlightTime).SetOnComplete(() =>
        {
            if (player.IsAlive()) player.CollectBrickEnd();
            inCollecting = false;
            Util.DestroySceneObject(this);
        });
    }
}
