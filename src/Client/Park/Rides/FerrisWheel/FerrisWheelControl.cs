/*
 * Shows the server's state of one Ferris wheel: who sits in which cabin and how far the wheel has
 * turned. State pushes and arriving players both lead to SetWhellState, which reads the wheel's
 * entry from ParkDataManager and passes riders on to the cabins. The component also opens and
 * closes the entrance, hides parts that block the view, and puts the player into the waiting state
 * once an invitation is accepted.
 */
using DefProto;

namespace Client;

/// <summary>The Ferris wheel, where players ride in cabins. The server sends its current angle.</summary>
[Rides(FacilityType.TferrisWheel, EventType.ParkFerrisWheelStateUpdate, IsInGuide = true)]
public sealed class FerrisWheelControl : Component, IRide<FerrisWheelState>
{
    private const int ReopenDelay = 1000;

    /// <summary>
    /// The key of this wheel in ParkDataManager.FerrisWheels. Without an entry under it,
    /// SetWhellState changes nothing.
    /// </summary>
    public int m_BuildingID = 2001;

    /// <summary>Plays the animation of one full turn of the wheel.</summary>
    public Animator? m_Animator;

    /// <summary>The cabins, in the same order as on the server.</summary>
    public FerrisWheelSeatMarkingItem[] SeatMarkingArray = [];
    public SceneObject? m_ColiderObj;

    /// <summary>Parts of the wheel that are hidden during the player's ride, because they would block the camera.</summary>
    public SceneObject[] RearSide = [];

    private FerrisWheelState? m_FerrisWheelState;

    /// <summary>
    /// With syncAnimation, the wheel jumps to the angle in the state and riders who already sit
    /// stay as they are. Without it, the wheel turns on undisturbed and the riders are all seated
    /// again.
    /// </summary>
    public void SetWhellState(bool syncAnimation)
    {
        if (!ParkDataManager.Instance.FerrisWheels.TryGetValue(m_BuildingID, out var state)) return;
        m_FerrisWheelState = state;
        for (var i = 0; i < SeatMarkingArray.Length; i++)
        {
            // The index in the array is the cabin's key on the server, so the order of the array
            // matters. The riders are copied into a new list because the cabin keeps it to compare
            // with the next update.
            if (state.Cabins.TryGetValue(i, out var cabin))
                SeatMarkingArray[i].GetOnWhell([.. cabin.PlayerId], cabin.ChannelUid, !syncAnimation);
            else SeatMarkingArray[i].LeaveWhell();
        }
        if (syncAnimation) UpdateAnimation();
    }

    public void UpdateAnimation()
    {
        // The animation covers one full turn, so the angle becomes a fraction of it: 90 degrees
        // start it at 0.25.
        if (m_FerrisWheelState is { } state && m_Animator is { } animator)
            animator.Play(animator.GetStateName(), 0, (float)(state.Angle / 360));
    }

    protected override void OnFrame()
    {
        // Being carried isn't enough, as other rides could carry the player too. The player must
        // sit below this wheel.
        var isRiding = GameManager.Instance.selfPlayer is { IsCarried: true } self && self.Object.GetAbove<FerrisWheelControl>() == this;
        foreach (var part in RearSide) part.IsActive = !isRiding;
    }

    protected override void OnStart()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<IDictionary<int, FerrisWheelState>>(EventType.ParkFerrisWheelStateUpdate, ParkFerrisWheelStateUpdate);
        events.AddListener<SCFacilityReplyPush>(EventType.ParkFerrisWheelInviteReply, OnSCFacilityReplyPush);
        events.AddListener<FacilityType, FacilityType>(EventType.ParkFacilityUpdate, ParkFacilityUpdate);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    public static IEnumerable<long> GetRiderUids(FerrisWheelState state) => state.Cabins.Values.SelectMany(cabin => cabin.PlayerId);

    /// <summary>
    /// The argument isn't used. SetWhellState reads ParkDataManager, which must therefore be up to
    /// date before the event is sent.
    /// </summary>
    private void ParkFerrisWheelStateUpdate(IDictionary<int, FerrisWheelState> changedStates) => SetWhellState(true);

    /// <summary>Disables the entrance while the player is waiting for the wheel or riding on it.</summary>
    private void ParkFacilityUpdate(FacilityType currentRide, FacilityType previousRide)
    {
        if (m_ColiderObj is not { } entry) return;
        if (!ParkDataManager.Instance.IsShowFerrishWheelColicer())
        {
            entry.IsActive = false;
            return;
        }
        this.RunAfter(ReopenDelay, () =>
        {
            // The player may have got on the wheel again during the delay.
            entry.IsActive = ParkDataManager.Instance.CurrentFacilityState != FacilityType.TferrisWheel;
        });
    }

    private void OnPlayerJoinScene(List<Player> players)
    {
        foreach (var player in players)
        {
            // A rider whose figure wasn't in the scene yet was skipped when the state came in, so
            // they are seated now. The stored angle is as old as the last push, and playing it
            // would turn the wheel back.
            foreach (var wheel in ParkDataManager.Instance.FerrisWheels.Values)
                if (wheel.Cabins.Values.Any(cabin => cabin.PlayerId.Contains(player.playerData.uid))) SetWhellState(false);
        }
    }

    private void OnPlayerExitScene(List<Player> players)
    {
        if (players.Count == 0) return;
        foreach (var cabin in SeatMarkingArray) cabin.OnPlayerExitScene(players);
    }

    private void OnSCFacilityReplyPush(SCFacilityReplyPush push)
    {
        ParkDataManager.ShowCancelTip(push);
        if (!push.IsAgree) return;
        // For a shared ride, waiting starts here and not when the invitation is sent, since the
        // other player may refuse.
        ParkDataManager.Instance.SetFacilityWaitingState(ParkDataManager.FacilityWaitingEnum.FerrisWheelWaiting);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_PARK_PLAY, ("game_type", nameof(FacilityType.TferrisWheel)), ("together_uid", push.InviteeUid),
            ("start_uid", DataManager.Instance.uid),
            ("cost", SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.FerrisWheelInvitePrice ?? 0),
            ("room_id", push.ChannelUid));
    }
}
