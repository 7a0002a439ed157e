/*
 * Takes a treasure box from waiting through falling to landed by comparing the server's clock with
 * the timestamps in info. InitData has to run before OnStart, which looks for the ground and
 * catches up if the box is created late; from then on OnFrame makes the changes. Physics stays off
 * until Land, because FallingPos sets the position during the fall. The box ends through
 * DestroySelf, after its opening or when its time is up, and OnDestroy then removes it from the
 * controller, the tips and the park data.
 */
using DefProto;

namespace Client;

/// <summary>A treasure box that a plane has dropped by parachute. The first player who opens it gets what is inside.</summary>
public sealed partial class JewelBox : Component, IHasInteractiveTip
{
    private const string Parachute = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/TreasureParachute.prefab";
    private const string Light = "Assets/Art_Demo/Environment/RomanticPark/Prefabs/TreasureLight.prefab";
    /// <summary>
    /// Milliseconds by which the landing comes early: with a FallTimestamp of 10000 the box lands
    /// once the clock is past 9900.
    /// </summary>
    private const int EarlyLandingTime = 100;
    private const float OpenTime = 4;

    public SceneObject boxObj;
    public Animator animator;
    public SoundSource boxOpenAudio;
    public Collider boxCollider;
    public SceneObject parachutePosObj;
    public Body rigidBd;

    private AirDropController? airDropController;
    private BoxParachute? parachute;
    private SceneObject? lightRay;
    private Vector3 dropPos;
    private Vector3 fallPos;
    private Status status = Status.Waiting;
    private bool hasDestroy;
    private bool hasOpen;
    private double destroyTime;

    private enum Status
    {
        Waiting = 1,
        Falling = 2,
        Landed = 3,
    }

    [NotASetting]
    public AirdropState.Types.Box info { get; private set; } = new();

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(Object, Global.TAG_Air_Jewel_Box)];

    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds_FromCache();

    /// <summary>The current position of the falling box, between the plane and the ground.</summary>
    private Vector3 FallingPos
    {
        get
        {
            // The share of the fall that is over: dropped at 1000, landing at 5000, it is 0.25 at
            // 2000. If the two times are equal or reversed the share is 1, which avoids a division
            // by zero and puts the box on the ground.
            var time = info.FallTimestamp - info.DropTimestamp;
            return Vector3.Lerp(dropPos, fallPos, time > 0 ? Math.Clamp((Now - info.DropTimestamp) / (float)time, 0, 1) : 1);
        }
    }

    public void InitData(AirdropState.Types.Plane plane, AirdropState.Types.Box box, AirDropController controller)
    {
        (info, airDropController) = (box, controller);
        // Only X and Z come from the server's drop point. The height is the plane's, and
        // FindGround later supplies the height of the landing.
        dropPos = new Vector3(box.DropFallPos?.X ?? 0, plane.EnterPos?.Y ?? 0, box.DropFallPos?.Z ?? 0);
        Transform.Position = dropPos;
        DisablePhysicsAndSetVisible(false);
    }

    public void DestroySelf()
    {
        if (hasDestroy) return;
        hasDestroy = true;
        Object.Destroy();
    }

    public void OpenAnimEnd() { }

    protected override void OnStart()
    {
        // Without ground there is no place to land, so the box is removed before it gets a tip.
        if (FindGround() is not { } ground)
        {
            DestroySelf();
            return;
        }
        fallPos = ground;
        GameManager.Instance.mainUI?.AddInteractiveTip(Object, Global.TAG_Air_Jewel_Box);
        // The landing is checked first, because a box past its FallTimestamp is normally past its
        // DropTimestamp too and would otherwise start to fall. If neither time has come, it stays
        // in Waiting.
        if (Now >= info.FallTimestamp) Land();
        else if (Now >= info.DropTimestamp) Drop();
    }

    protected override void OnFrame()
    {
        if (hasDestroy) return;
        // The value is 0 until OpenBox sets it, so an unopened box never ends here. It is compared
        // with the local RealNow, not with the server's clock.
        if (destroyTime > 0 && World.Time.RealNow > destroyTime)
        {
            DestroySelf();
            return;
        }
        if (landed is not null) LookUp();
        switch (status)
        {
            case Status.Waiting when info.DropTimestamp < Now:
                Drop();
                TrackBoxDrop();
                break;
            case Status.Falling when info.FallTimestamp < Now + EarlyLandingTime:
                Land();
                break;
            case Status.Falling:
                Transform.Position = FallingPos;
                break;
            // An opened box is left to destroyTime. Without the hasOpen check, one that expires
            // during its animation would be cut short and reported a second time as unopened.
            case Status.Landed when info.DisappearTimestamp < Now && !hasOpen:
                TrackBoxEnd(wasOpened: false, info.Reward?.ItemConfigId ?? 0);
                DestroySelf();
                break;
            // The light is an object of its own and has to follow the box, which physics can move
            // after the landing.
            case Status.Landed when lightRay.IsAlive():
                lightRay.Transform.Position = Transform.Position;
                break;
        }
    }

    protected override void OnDestroy()
    {
        Util.DestroySceneObject(lightRay);
        airDropController?.DestroyBox(this);
        if (!GameManager.CheckNull()) GameManager.Instance.mainUI?.RemoveInteractiveTip(Object);
        if (!ParkDataManager.CheckNull()) ParkDataManager.Instance.DelAirBox(info.Id);
    }

    /// <summary>
    /// Returns the point on the ground below the plane, or null if there is none. Ignores players, so that no box lands on someone's head.
    /// </summary>
    private Vector3? FindGround()
    {
        var hits = new List<Hit>();
        World.Physics.RaycastAll(dropPos, -Vector3.UnitY, hits);
        // The ray starts at the box's own position, so the box is skipped as well as players.
        // Taking the first remaining hit relies on the hits being ordered from the top down.
        var first = hits.FindIndex(hit => hit.Object.Get<Player>() is null && hit.Object != Object);
        return first < 0 ? null : hits[first].Point;
    }

    private void DisablePhysicsAndSetVisible(bool isVisible)
    {
        rigidBd.IsKinematic = true;
        boxCollider.Enabled = false;
        boxObj.IsActive = isVisible;
    }

    private void Drop()
    {
        status = Status.Falling;
        DisablePhysicsAndSetVisible(true);
        // Puts a box that is created in the middle of its fall at the right height at once.
        Transform.Position = FallingPos;
        // A missing parachute doesn't stop the fall, since OnFrame moves the box by time alone.
        if (ResourceManager.Instance.LoadSceneObject(Parachute)?.Get<BoxParachute>() is not { } made) return;
        parachute = made;
        made.Object.SetParent(parachutePosObj);
        // The parachute goes away when its folding animation ends, which Land starts with Off.
        made.OffEndAction += made.Object.Destroy;
        made.On();
    }

    private void Land()
    {
        status = Status.Landed;
        Transform.Position = fallPos;
        boxObj.IsActive = true;
        // The collider comes on before the body is handed to physics, so that the box can rest on
        // the ground.
        boxCollider.Enabled = true;
        rigidBd.IsKinematic = false;
        if (!info.Claimed)
        {
            lightRay = ResourceManager.Instance.LoadSceneObject(Light);
            lightRay?.Transform.Position = fallPos;
        }
        // There is no parachute if the box landed straight from OnStart.
        if (parachute.IsAlive()) parachute.Off();
        parachute = null;
        drop_end_dis = GetPlayerDistance(fallPos);
        // Clearing the callback afterwards makes it run once and ends the camera's LookUp.
        landed?.Invoke();
        landed = null;
    }
}
