/*
 * Turns the server's updates into the client's picture of the park: who sits where, which ride the
 * local player is on, and how the mazes, wishing tree and ceremony stand. A push enters at
 * UpdateFacilityStatePush, which offers it to each entry of rides and then to the methods for the
 * other parts. Changes to the player's own seat end in UpdateFacilityState, which raises
 * ParkFacilityUpdate. Init must run first, because it adds the listener that empties the seats
 * when the player leaves the park.
 */
using DefProto;

namespace Client;

/// <summary>Stores the states of the park's rides, as sent by the server, and which ride the player is on.</summary>
public sealed partial class ParkDataManager : Singleton<ParkDataManager>, IOnClear, IStartsWithWorld
{
    private readonly RideStates[] rides = RideStates.CreateAll();

    private FacilityWaitingEnum m_FacilityWaitingState;
    /// <summary>
    /// Stays 0 until a push arrives while the local player exists, and keeps that uid afterwards.
    /// </summary>
    private long m_SelfPlayerId;

    public enum FacilityWaitingEnum
    {
        None = 0,
        TrainStationWaiting = 1,
        FerrisWheelWaiting = 2,
    }

    public Dictionary<int, TrainStationState> TrainStationStates => GetStates<TrainStationState>();

    public Dictionary<int, FerrisWheelState> FerrisWheels => GetStates<FerrisWheelState>();

    public Dictionary<int, FishingState> FishingStates => GetStates<FishingState>();

    public Dictionary<int, CarouselState> Carousels => GetStates<CarouselState>();

    public Dictionary<int, TurboDropState> TurboDropStates => GetStates<TurboDropState>();

    public Dictionary<int, PopUpBucketState> PopUpBucketStates => GetStates<PopUpBucketState>();

    public Dictionary<int, BenchState> Benches => GetStates<BenchState>();

    public Dictionary<int, ChessboardState> GobangStates => GetStates<ChessboardState>();

    public Dictionary<int, MazeState> MazeStates { get; } = [];

    public WishTreeState? WishingState { get; private set; }

    public BecomeCoupleState? BecomeCoupleState { get; private set; }

    /// <summary>The ride on which the player has a seat. For boats and the cannon, use <see cref="GetPlayerFacility"/> instead.</summary>
    public FacilityType CurrentFacilityState { get; private set; }

    /// <summary>
    /// The kind before the latest change of kind. Moving between two seats of the same kind doesn't
    /// alter it.
    /// </summary>
    public FacilityType LastFacilityState { get; private set; }

    public int CurrentBuildingId { get; set; }

    /// <summary>The game mode at the pop-up bucket where the player is sitting.</summary>
    public Facility.Types.ModelType CurrentFacilityPopUpType { get; private set; }

    public FacilityWaitingEnum FacilityWaitingState => m_FacilityWaitingState;

    public bool CurrentInBecomeCouple { get; set; }

    public void Init()
    {
        // Removing the old listeners first keeps a second Init from making OnExitScene run twice
        // for one event.
        EventDispatcher.RemoveListenersOf(this);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
    }

    public void SetFacilityWaitingState(FacilityWaitingEnum state) => m_FacilityWaitingState = state;

    public bool IsInFacility(long playerUid) => GetPlayerFacility(playerUid) != FacilityType.Tidle;

    /// <summary>Returns the ride that a player is on.</summary>
    public FacilityType GetPlayerFacility(long uid)
    {
        // The order of the sources decides the answer: the player object's own ride, then
        // CurrentFacilityState for the local player, then the stored seats, and basketball
        // machines last. Outside the park the result is Tidle, whatever is stored.
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene) return FacilityType.Tidle;
        if (GameManager.Instance.GetPlayer(uid) is { } player && player.OwnFacility is var own && own != FacilityType.Tidle) return own;
        if (uid == DataManager.Instance.uid) return CurrentFacilityState;
        if (rides.FirstOrDefault(ride => ride.Holds(uid)) is { } ride) return ride.Info.Kind;
        return BasketballMachineStates.Values.Any(state => state.CurPlayerUid == uid)
            ? FacilityType.TbasketballMachine
            : FacilityType.Tidle;
    }

    /// <summary>Applies an update from the server to all kinds of rides.</summary>
    public void UpdateFacilityStatePush(SCFacilityStatePush? data)
    {
        if (data is null) return;
        if (m_SelfPlayerId == 0) m_SelfPlayerId = GameManager.Instance.selfPlayer?.playerData.uid ?? 0;
        foreach (var ride in rides)
            if (ride.ApplyUpdate(data, m_SelfPlayerId) is { } changes) UpdateOwnRide(ride.Info, changes);
        // Comes after the loop, so that listeners of the bucket event already see the seat that
        // this push gave the player.
        UpdateOwnBucket(data.PopUpBuckets);
        SetMazesState(data.Mazes);
        SetAirdropStates(data.Airdrop);
        SetBasketballMachineStates(data.Basketballs);
        SetWishingTreeState(data.WishTree);
        SetBecomeCoupleState(data.BecomeCouple);
        if (data.ManCannon.Count > 0)
            EventDispatcher.Instance.DispatchEvent<IDictionary<int, ManCannonState>>(EventType.ParkCannonStateUpdate, data.ManCannon);
    }

    /// <summary>Stores which ride the player is on now.</summary>
    public void UpdateFacilityState(FacilityType type, int buildingId)
    {
        // Stored even if the kind stays the same. A call that goes from bench 3 to bench 5 changes
        // this ID, but raises no event.
        CurrentBuildingId = buildingId;
        if (type == CurrentFacilityState) return;
        LastFacilityState = CurrentFacilityState;
        // UpdateOwnRide sets the waiting state when the player boards the ferris wheel, and
        // leaving the wheel clears it here.
        if (type == FacilityType.Tidle && CurrentFacilityState == FacilityType.TferrisWheel)
            m_FacilityWaitingState = FacilityWaitingEnum.None;
        CurrentFacilityState = type;
        if (type == FacilityType.Tidle) CurrentFacilityPopUpType = Facility.Types.ModelType.Mtidle;
        else if (type is not (FacilityType.Tbench or FacilityType.Tchessboard or FacilityType.TwishTree))
            GameManager.Instance.RemoveGuideArrow();
        EventDispatcher.Instance.DispatchEvent(EventType.ParkFacilityUpdate, type, LastFacilityState);
    }

    private static void AddGuideStamp(FacilityType kind) =>
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, kind, ParkGuide.Types.FacilityRecordType.FrtPlayed);

    /// <summary>
    /// Finds the entry of rides by its state type. First throws if there is none, so CreateAll must
    /// supply an entry for each type used by the properties above.
    /// </summary>
    private Dictionary<int, T> GetStates<T>() => rides.OfType<RideStates<T>>().First().All;

    /// <summary>Updates which ride the player is on. While they are on a ride, changes to other rides are ignored.</summary>
    private void UpdateOwnRide(RidesAttribute ride, RideChanges changes)
    {
        // Only an idle player can take a seat. To leave one, the update must show no own seat and
        // must list the current building as changed. For a player on bench 4, a change to bench 7
        // alone does nothing, but a change to bench 4 without an own seat makes them idle.
        if (CurrentFacilityState == FacilityType.Tidle && changes.OwnRideId is { } id)
        {
            // Set before UpdateFacilityState, so that listeners of its event find the waiting
            // state in place.
            if (ride.Kind == FacilityType.TferrisWheel) m_FacilityWaitingState = FacilityWaitingEnum.FerrisWheelWaiting;
            UpdateFacilityState(ride.Kind, id);
            if (ride.IsInGuide) AddGuideStamp(ride.Kind);
        }
        else if (CurrentFacilityState == ride.Kind && changes.OwnRideId is null && changes.ChangedIds.Contains(CurrentBuildingId))
        {
            UpdateFacilityState(FacilityType.Tidle, 0);
        }
    }

    private void UpdateOwnBucket(IDictionary<int, PopUpBucketState> buckets)
    {
        foreach (var bucket in buckets.Values)
        {
            // Buckets without the local player are skipped, so the game mode keeps its value until
            // their own bucket is in a push or they become idle.
            if (!bucket.PlayerId.Values.Contains(m_SelfPlayerId)) continue;
            CurrentFacilityPopUpType = bucket.ModelType;
            EventDispatcher.Instance.DispatchEvent(EventType.ParkPopUpBucketSelfStateUpdate, bucket);
        }
    }

    private void SetMazesState(IDictionary<int, MazeState> states)
    {
        // An empty map means no news and keeps the stored mazes. Any other map replaces them all:
        // if 1 and 2 are stored and only 2 arrives, 1 is dropped.
        if (states.Count == 0) return;
        MazeStates.Clear();
        foreach (var (id, state) in states) MazeStates[id] = state;
        EventDispatcher.Instance.DispatchEvent(EventType.ParkMazeStateUpdate, states);
    }

    private void SetWishingTreeState(WishTreeState? state)
    {
        if (state is null) return;
        WishingState = state;
        // WtsWrite begins a task, and both WtsFinish and WtsExit end it. Only a finished wish adds
        // a guide stamp and counts towards the price.
        switch (state.State)
        {
            case WishTree.Types.State.WtsWrite:
                EventDispatcher.Instance.DispatchEvent(EventType.TakeWishingStart);
                UpdateFacilityState(FacilityType.TwishTree, 0);
                GameManager.Instance.BeginTask(this);
                break;
            case WishTree.Types.State.WtsFinish:
                EventDispatcher.Instance.DispatchEvent(EventType.TakeWishingFinish);
                UpdateFacilityState(FacilityType.Tidle, 0);
                AddGuideStamp(FacilityType.TwishTree);
                // Ends the first couple price, which GetCurrentTakeWishingPrice gives only while
                // this count is 0.
                CurrentCpWishingCount++;
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("track_name", "wish_success"));
                GameManager.Instance.EndTask(this);
                break;
            case WishTree.Types.State.WtsExit:
                EventDispatcher.Instance.DispatchEvent(EventType.TakeWishingBreak);
                UpdateFacilityState(FacilityType.Tidle, 0);
                GameManager.Instance.EndTask(this);
                break;
        }
    }

    private void SetBecomeCoupleState(BecomeCoupleState? state)
    {
        // Null leaves a running ceremony as it is. OnBecomeCouplePush is what clears the state and
        // ends the task.
        if (state is null) return;
        BecomeCoupleState = state;
        CurrentInBecomeCouple = true;
        GameManager.Instance.BeginTask(this);
        EventDispatcher.Instance.DispatchEvent(EventType.OnStartBecomeCouple);
    }

    private void OnExitScene(SceneType next)
    {
        // Reads the current scene and not the next one, so the event must arrive before the scene
        // changes.
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene) return;
        // Forget who sits where. Otherwise, the same seats would seem to be taken in the next park.
        foreach (var ride in rides) ride.Clear();
        BasketballMachineStates.Clear();
        // A game at a basketball machine ends when the player leaves the park.
        if (CurrentFacilityState == FacilityType.TbasketballMachine) UpdateFacilityState(FacilityType.Tidle, 0);
    }
}
