/*
 * Plays a cannon shot for the player whom the server names. A pushed update is looked up by ID and
 * announced as ParkCannonFire, and then one routine per shot runs the sequence: LoadPlayer hangs
 * the player in the cannon, the effects play, the player follows a curve to the landing point, and
 * ReleasePlayer undoes the loading. Local and other players go through the same routine, which
 * branches only for the camera, the task and the animation limits.
 */
using System.Collections;
using DefProto;

namespace Client;

/// <summary>The cannon that shoots players across the park.</summary>
public sealed class ParkCannon : Component, IHasInteractiveTip
{
    private const string Smoke = "Assets/Art_Demo/Environment/RomanticPark/Effects/Prefabs/ShellSmoke.prefab";
    private const int SmokeTime = 3000;

    /// <summary>
    /// The key of this cannon in the pushed states. UICannonWait sends the same number when the
    /// player joins or leaves the queue.
    /// </summary>
    public int ID = 16001;

    /// <summary>Seconds that a flight takes.</summary>
    public float Duration = 5;

    /// <summary>Height of the curve's control point above the straight path, in units. The player rises half as high.</summary>
    public float MiddleHeight = 50;

    /// <summary>Where the player hangs inside the cannon before the shot.</summary>
    public SceneObject PlayerHookTrans;

    /// <summary>The name of the scene object around which players land.</summary>
    public string Destination = "CannonTarget";
    public Particles[] FirePs = [];
    public SoundSource? FireAudio;
    public Animator? animator;

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(Object, Global.TAG_ParkCannon)];

    /// <summary>
    /// Falls back to the cannon itself if there is no parent or no object of that name, so a flight
    /// still has an end point.
    /// </summary>
    private SceneObject DestinationTrans => Object.Parent?.Find(Destination) ?? Object;

    protected override void OnEnable() =>
        EventDispatcher.Instance.AddListener<IDictionary<int, ManCannonState>>(EventType.ParkCannonStateUpdate, OnServicePush);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    private void OnServicePush(IDictionary<int, ManCannonState> states)
    {
        // Stops before the event is sent if the update has no entry for this cannon or the player
        // isn't in the scene.
        if (!states.TryGetValue(ID, out var state) || GameManager.Instance.GetPlayer(state.PlayerUid) is not { } player) return;
        EventDispatcher.Instance.DispatchEvent(EventType.ParkCannonFire, state);
        StartRoutine(FirePlayerFlow(player, state));
    }

    private IEnumerator FirePlayerFlow(Player player, ManCannonState state)
    {
        // The player can disappear during a wait, so the routine checks again before it next
        // touches them.
        if (!player.IsAlive()) yield break;
        LoadPlayer(player);
        yield return Wait.Seconds(1);

        foreach (var effect in FirePs) effect.Play();
        FireAudio?.Play();
        animator?.Play("HumanCannon");
        yield return Wait.Seconds(0.2f);

        if (!player.IsAlive()) yield break;
        player.ClearHangingPoint();
        player.PlayTriggerAnim("CannonFire");
        // Read only after the hanging point is cleared, so the curve begins where the player is at
        // that moment.
        var start = player.Transform.Position;
        var offset = state.FallOffset;
        // The offset is flat: its Y goes to the world's Z. An offset of (2, -3) lands the player 2
        // along X and -3 along Z from the destination, and a missing one counts as zero.
        var end = DestinationTrans.Transform.Position + new Vector3(offset?.X ?? 0, 0, offset?.Y ?? 0);
        // During the flight, look down at the park and the place where the player will land.
        if (player.isSelf) CameraController.Instance?.TurnSlowly((end - start) with { Y = 0 }, pitch: 30);
        var middle = (start + end) / 2 + new Vector3(0, MiddleHeight, 0);
        // The position is set before the exit test, so the last step lies exactly on the end of
        // the curve. With a Duration of 5, a timer of 5.02 gives 1.004, which is clamped to 1.
        for (var timer = 0f; ;)
        {
            if (!player.IsAlive()) yield break;
            timer += World.Time.Delta;
            var share = Math.Clamp(timer / Duration, 0, 1);
            player.Transform.Position = Util.GetCurvePos(start, middle, end, share);
            if (share >= 1) break;
            yield return null;
        }

        player.ForceSetPosition(end);
        player.ForceSetRotation(player.Transform.Angles.Y);
        player.PlayTriggerAnim("CannonLand");
        ShowSmoke(end);
        yield return Wait.Seconds(1.5f);

        if (player.IsAlive()) ReleasePlayer(player);
    }

    /// <summary>
    /// What is set here for the facility, the task and the animation limit is taken back in
    /// ReleasePlayer, so change the two together.
    /// </summary>
    private void LoadPlayer(Player player)
    {
        player.OwnFacility = FacilityType.TmanCannon;
        if (player is SelfPlayer self)
        {
            GameManager.Instance.BeginTask(this, ScreenControls.All);
            EventDispatcher.Instance.DispatchEvent(
                EventType.ParkGuideFacilityState, FacilityType.TmanCannon, ParkGuide.Types.FacilityRecordType.FrtPlayed);
        }
        // Keep animating the player when they are out of view, because the camera may turn to them before they land.
        if (player is OtherPlayer other) other.SetLimitOptimizeState(true);
        player.SitDown(PlayerHookTrans.Transform, SittingPose.Standing);
        var offset = DestinationTrans.Transform.Position - player.Transform.Position;
        if (player.isSelf) CameraController.Instance?.LookForward(offset with { Y = 0 }, 15);
        // Clears triggers that may be left from an earlier shot, so that they can't start the
        // flight or landing animation too early.
        player.ResetTriggerAnim("CannonFire");
        player.ResetTriggerAnim("CannonLand");
    }

    private void ReleasePlayer(Player player)
    {
        player.ContinueSyncWithService();
        player.OwnFacility = FacilityType.Tidle;
        if (player is OtherPlayer other) other.SetLimitOptimizeState(false);
        if (player is SelfPlayer) GameManager.Instance.EndTask(this);
    }

    private void ShowSmoke(Vector3 position)
    {
        if (ResourceManager.Instance.LoadSceneObject(Smoke) is not { } smoke) return;
        smoke.SetParent(Object);
        // Set after the parent, so that the smoke stands at the landing point and not at a place
        // relative to the cannon.
        smoke.Transform.Position = position;
        smoke.DestroyAfter(SmokeTime);
    }
}
