using DefProto;

namespace Client;

/// <summary>What the server tells of the park's rides: who sits where, and on which of them the player is.</summary>
public sealed partial class ParkDataManager : Singleton<ParkDataManager>, IOnClear, IStartsWithWorld
{
    private const int MachinesPerKind = 1000;

    private FacilityWaitingEnum m_FacilityWaitingState;
    private long m_SelfPlayerId;

    public enum FacilityWaitingEnum
    {
        None = 0,
        TrainStationWaiting = 1,
        FerrisWheelWaiting = 2,
    }

    public Dictionary<int, TrainStationState> TrainStationStates { get; } = [];

    public Dictionary<int, FerrisWheelState> FerrisWheels { get; } = [];

    public Dictionary<int, FishingState> FishingStates { get; } = [];

    public Dictionary<int, CarouselState> Carousels { get; } = [];

    public Dictionary<int, TurboDropState> TurboDropStates { get; } = [];

    public Dictionary<int, PopUpBucketState> PopUpBucketStates { get; } = [];

    public Dictionary<int, BenchState> Benches { get; } = [];

    public Dictionary<int, MazeState> MazeStates { get; } = [];

    public Dictionary<int, BasketballMachineState> BasketballMachineStates { get; } = [];

    public Dictionary<int, ChessboardState> GobangStates { get; } = [];

    public WishTreeState? WishingState { get; private set; }

    public BecomeCoupleState? BecomeCoupleState { get; private set; }

    /// <summary>The ride on which the server keeps the player's seat, and the one before. Boats, cannon and tower have none: ask <see cref="GetPlayerFacility"/>.</summary>
    public FacilityType CurrentFacilityState { get; private set; }

    public FacilityType LastFacilityState { get; private set; }

    public int CurrentBuildingId { get; set; }

    /// <summary>The game that runs at the player's own bucket.</summary>
    public Facility.Types.ModelType CurrentFacilityPopUpType { get; private set; }

    public FacilityWaitingEnum FacilityWaitingState => m_FacilityWaitingState;

    public bool CurrentInBecomeCouple { get; set; }

    public void Init()
    {
        EventDispatcher.Forget(this);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
    }

    public void SetFacilityWaitingState(FacilityWaitingEnum state) => m_FacilityWaitingState = state;

    public long GetBasketballMachineUid(int facilityId) => GetBasketballMachineState(facilityId)?.CurPlayerUid ?? 0;

    public BasketballMachineState? GetBasketballMachineState(int facilityId) => BasketballMachineStates.GetValueOrDefault(facilityId);

    public bool IsInFacility(long uid) => GetPlayerFacility(uid) != FacilityType.Tidle;

    /// <summary>The ride that somebody is on.</summary>
    public FacilityType GetPlayerFacility(long uid)
    {
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene) return FacilityType.Tidle;
        if (GameManager.Instance.GetPlayer(uid) is { } player && player.OwnFacility is var own && own != FacilityType.Tidle) return own;
        if (uid == DataManager.Instance.uid) return CurrentFacilityState;
        if (TrainStationStates.Values.Any(state => Holds(state, uid))) return FacilityType.TtrainStation;
        if (FerrisWheels.Values.Any(state => Holds(state, uid))) return FacilityType.TferrisWheel;
        if (FishingStates.Values.Any(state => state.PlayerId == uid)) return FacilityType.Tfishing;
        if (Carousels.Values.Any(state => state.PlayerId.Values.Contains(uid))) return FacilityType.Tcarousel;
        if (PopUpBucketStates.Values.Any(state => state.PlayerId.Values.Contains(uid))) return FacilityType.TpopUpBucket;
        if (Benches.Values.Any(state => state.PlayerId.Values.Contains(uid))) return FacilityType.Tbench;
        if (BasketballMachineStates.Values.Any(state => state.CurPlayerUid == uid)) return FacilityType.TbasketballMachine;
        return GobangStates.Values.Any(state => state.PlayerId.Values.Contains(uid)) ? FacilityType.Tchessboard : FacilityType.Tidle;
    }

    /// <summary>Takes in what has changed, one kind of ride after the other.</summary>
    public void UpdateFacilityStatePush(SCFacilityStatePush? data)
    {
        if (data is null) return;
        if (m_SelfPlayerId == 0) m_SelfPlayerId = GameManager.Instance.selfPlayer?.playerData.uid ?? 0;
        var uid = m_SelfPlayerId;
        Merge(TrainStationStates, data.TrainStations, FacilityType.TtrainStation, EventType.ParkTrainStationStateUpdate, state => Holds(state, uid));
        Merge(FerrisWheels, data.FerrisWheels, FacilityType.TferrisWheel, EventType.ParkFerrisWheelStateUpdate, state => Holds(state, uid), true);
        Merge(FishingStates, data.Fishings, FacilityType.Tfishing, EventType.ParkFishingsStateUpdate, state => state.PlayerId == uid, true);
        Merge(Carousels, data.Carousels, FacilityType.Tcarousel, EventType.ParkCarouselsStateUpdate, state => state.PlayerId.Values.Contains(uid), true);
        if (data.TurboDrops.Count > 0) TurboDropStates.Clear();
        Merge(TurboDropStates, data.TurboDrops, FacilityType.TturboDrop, EventType.ParkTurboDropStateUpdate, state => state.Chairs.Values.Any(chair => chair.PlayerId == uid), true);
        Merge(PopUpBucketStates, data.PopUpBuckets, FacilityType.TpopUpBucket, EventType.ParkPopUpBucketStateUpdate, state => state.PlayerId.Values.Contains(uid));
        TakeOwnBucket(data.PopUpBuckets);
        Merge(Benches, data.Benches, FacilityType.Tbench, EventType.ParkBenchesStateUpdate, state => state.PlayerId.Values.Contains(uid));
        SetMazesState(data.Mazes);
        SetAirdropStates(data.Airdrop);
        SetBasketballMachineStates(data.Basketballs);
        SetWishingTreeState(data.WishTree);
        SetBecomeCoupleState(data.BecomeCouple);
        Merge(GobangStates, data.Chessboards, FacilityType.Tchessboard, EventType.ParkGobangStateUpdate, state => state.PlayerId.Values.Contains(uid), true);
        if (data.ManCannon.Count > 0) EventDispatcher.Instance.DispatchEvent<IDictionary<int, ManCannonState>>(EventType.ParkCannonStateUpdate, data.ManCannon);
    }

    /// <summary>Notes which ride the player is on now.</summary>
    public void UpdateFacilityState(FacilityType type, int buildingId)
    {
        CurrentBuildingId = buildingId;
        if (type == CurrentFacilityState) return;
        LastFacilityState = CurrentFacilityState;
        if (type == FacilityType.Tidle && CurrentFacilityState == FacilityType.TferrisWheel) m_FacilityWaitingState = FacilityWaitingEnum.None;
        CurrentFacilityState = type;
        if (type == FacilityType.Tidle) CurrentFacilityPopUpType = Facility.Types.ModelType.Mtidle;
        else if (type is not (FacilityType.Tbench or FacilityType.Tchessboard or FacilityType.TwishTree)) GameManager.Instance.EndGuide();
        EventDispatcher.Instance.DispatchEvent(EventType.ParkFacilityUpdate, type, LastFacilityState);
    }

    private static bool Holds(TrainStationState state, long uid) => state.Trains.Values.Any(train => train.PlayerId.Contains(uid));

    private static bool Holds(FerrisWheelState state, long uid) => state.Cabins.Values.Any(cabin => cabin.PlayerId.Contains(uid));

    private static void TellGuide(FacilityType kind) =>
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, kind, ParkGuide.Types.FacilityRecordType.FrtPlayed);

    /// <summary>
    /// Takes over the states of one kind. The player gets on only from the ground, and gets off only when the news is
    /// about the very ride that they are on.
    /// </summary>
    private void Merge<T>(Dictionary<int, T> kept, IDictionary<int, T> news, FacilityType kind, string eventName, Func<T, bool> holdsSelf, bool isInGuide = false)
    {
        if (news.Count == 0) return;
        foreach (var (id, state) in news) kept[id] = state;
        EventDispatcher.Instance.DispatchEvent(eventName, news);
        if (CurrentFacilityState == FacilityType.Tidle)
        {
            foreach (var (id, state) in news)
            {
                if (!holdsSelf(state)) continue;
                if (kind == FacilityType.TferrisWheel) m_FacilityWaitingState = FacilityWaitingEnum.FerrisWheelWaiting;
                UpdateFacilityState(kind, id);
                if (isInGuide) TellGuide(kind);
                return;
            }
        }
        else if (CurrentFacilityState == kind && news.ContainsKey(CurrentBuildingId) && !news.Values.Any(holdsSelf))
        {
            UpdateFacilityState(FacilityType.Tidle, 0);
        }
    }

    private void TakeOwnBucket(IDictionary<int, PopUpBucketState> news)
    {
        foreach (var bucket in news.Values)
        {
            if (!bucket.PlayerId.Values.Contains(m_SelfPlayerId)) continue;
            CurrentFacilityPopUpType = bucket.ModelType;
            EventDispatcher.Instance.DispatchEvent(EventType.ParkPopUpBucketSelfStateUpdate, bucket);
        }
    }

    private void SetMazesState(IDictionary<int, MazeState> news)
    {
        if (news.Count == 0) return;
        MazeStates.Clear();
        foreach (var (id, state) in news) MazeStates[id] = state;
        EventDispatcher.Instance.DispatchEvent(EventType.ParkMazeStateUpdate, news);
    }

    private void SetBasketballMachineStates(IDictionary<int, BasketballMachineState> news)
    {
        foreach (var (serverId, state) in news)
        {
            var id = serverId % MachinesPerKind;
            var old = BasketballMachineStates.GetValueOrDefault(id);
            BasketballMachineStates[id] = state;
            if (old is null ? state is { BestScore: not 0, BestScoreOwnerName.Length: > 0 }
                : old.BestScore != state.BestScore || old.BestScoreOwnerName != state.BestScoreOwnerName)
                EventDispatcher.Instance.DispatchEvent(EventType.BasketballMachineBestChange, old, state);
            if (state.CurPlayerUid != (old?.CurPlayerUid ?? 0)) ChangePlayer(id, old, state);
            if (state.Shot is not null) EventDispatcher.Instance.DispatchEvent(EventType.BasketballMachineShot, old, state);
        }
    }

    private void ChangePlayer(int id, BasketballMachineState? old, BasketballMachineState state)
    {
        var uid = DataManager.Instance.uid;
        if (state.CurPlayerUid == uid)
        {
            UpdateFacilityState(FacilityType.TbasketballMachine, id);
            TellGuide(FacilityType.TbasketballMachine);
        }
        else if (old?.CurPlayerUid == uid)
        {
            UpdateFacilityState(FacilityType.Tidle, 0);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.BasketballMachinePlayed, old, state);
    }

    private void SetWishingTreeState(WishTreeState? state)
    {
        if (state is null) return;
        WishingState = state;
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
                TellGuide(FacilityType.TwishTree);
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
        if (state is null) return;
        BecomeCoupleState = state;
        CurrentInBecomeCouple = true;
        GameManager.Instance.BeginTask(this);
        EventDispatcher.Instance.DispatchEvent(EventType.OnStartBecomeCouple);
    }

    private void OnExitScene(SceneType next)
    {
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene) return;
        BasketballMachineStates.Clear();
        // Nobody takes the machine along.
        if (CurrentFacilityState == FacilityType.TbasketballMachine) UpdateFacilityState(FacilityType.Tidle, 0);
    }
}
