using DefProto;

namespace Client;

/// <summary>The rules of the park's rides, such as prices, opening times, and whether players can move.</summary>
public sealed partial class ParkDataManager
{
    private const int ExitInterval = 500;

    private readonly Dictionary<int, FacilityData> m_FacilityData = [];
    private bool canSendExit = true;
    private bool hasTrackChessMove;

    public bool PopUpBucketIsAnimation { get; set; }

    public List<FacilityData.Types.TimeSlot> BoatOpenTimes { get; } = [];

    public int WishingPrice { get; private set; }

    /// <summary>
    /// How many wishes the player has made since the game started, or since they became part of a couple during this session.
    /// </summary>
    public int CurrentCpWishingCount { get; set; }

    public SCCoupleLevelDetail? CoupleLevelDetail { get; set; }

    public bool IsShowRightUI() =>
        SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene
        || CurrentFacilityState is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.TbasketballMachine);

    /// <summary>Returns whether the player can move. They can't on some rides, or before the server has sent the rides' states.</summary>
    public bool IsEnableMoveGrabJumpBtnClick() =>
        FerrisWheels.Count > 0 && !PopUpBucketIsAnimation
        && CurrentFacilityState is not (FacilityType.TtrainStation or FacilityType.TferrisWheel)
        && !(CurrentFacilityState == FacilityType.TpopUpBucket && CurrentFacilityPopUpType != Facility.Types.ModelType.Mtidle);

    public bool IsEnableGrabBtnClick() => CurrentFacilityState != FacilityType.TpopUpBucket;

    public bool IsEnableJumpBtnClick() => CurrentFacilityState is not (FacilityType.TpopUpBucket or FacilityType.Tbench);

    public bool IsShowFerrishWheelColicer() =>
        LastFacilityState == FacilityType.TferrisWheel || FacilityWaitingState != FacilityWaitingEnum.FerrisWheelWaiting;

    /// <summary>Whether the player is on a ride or in a ceremony that the chat and hints shouldn't cover.</summary>
    public bool IsOnRide =>
        CurrentFacilityState is FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.Tcarousel
        || GameManager.Instance.selfPlayer?.OwnFacility is
            FacilityType.TturboDrop or FacilityType.TmanCannon or FacilityType.Tboat or FacilityType.TbecomeCouple;

    /// <summary>Whether the player is sitting somewhere, and can get up at any time by walking away.</summary>
    public bool IsSeated => HasLeftBoardView || !PopUpBucketIsAnimation && CurrentFacilityPopUpType == ModelType.Mtidle
        && Array.Exists(rides, ride => ride.Info is { CanWalkAway: true } mark && mark.Kind == CurrentFacilityState);

    /// <summary>Whether the player is in a game at a pop-up bucket, which is a barrel for two players.</summary>
    public bool IsPlayingBucketGame => CurrentFacilityPopUpType != ModelType.Mtidle;

    /// <summary>Whether the player is still sitting at a chessboard, but has closed the view of the board.</summary>
    private bool HasLeftBoardView => CurrentFacilityState == FacilityType.Tchessboard
        && GameManager.Instance.selfPlayer is { IsInBoardView: false, PlayingGobang: not null };

    /// <summary>Makes the player get up when they start to walk, if their seat allows it.</summary>
    public void MoveInput()
    {
        if (!canSendExit || !IsSeated) return;
        if (HasLeftBoardView)
        {
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.QuitPlayGobang();
            return;
        }
        canSendExit = false;
        TimerScheduler.Instance.DelayCall(ExitInterval, () => canSendExit = true);
        GameService.Instance.OnSendCSFacilityExit(CurrentFacilityState, CurrentBuildingId);
    }

    /// <summary>Moves the player to another bench or barrel, unless they are already sitting there.</summary>
    public void ChangeSeat(int buildingId, Action sitDown)
    {
        if (!IsSeated || CurrentBuildingId != buildingId) StandUp(sitDown);
    }

    /// <summary>Makes the player get up if they are sitting, and then runs an action.</summary>
    public void StandUp(Action onStanding)
    {
        if (IsSeated)
            GameService.Instance.OnSendCSFacilityExit(
                CurrentFacilityState, CurrentBuildingId, _ => FrameRoutineMgr.StartRoutine(WaitUntilStanding()));
        else onStanding();

        // The server answers before it updates the player's seat, so wait for the update.
        System.Collections.IEnumerator WaitUntilStanding()
        {
            for (var startTime = World.Current.Time.Now; IsSeated && World.Current.Time.Now < startTime + ExitInterval / 1000f;)
                yield return null;
            onStanding();
        }
    }

    /// <summary>Returns a ride's prices as sent by the server, or null if it has sent none.</summary>
    public FacilityData? GetFacilityPrice(FacilityType type) => m_FacilityData.GetValueOrDefault((int)type);

    public void InitFacilityGoodsInfo(IEnumerable<FacilityData> data)
    {
        m_FacilityData.Clear();
        foreach (var facility in data)
        {
            m_FacilityData[facility.Id] = facility;
            UpdateBoatOpenTimes(facility);
        }
    }

    public void UpdateBoatOpenTimes(FacilityData data)
    {
        if (data.Id != (int)FacilityType.Tboat) return;
        BoatOpenTimes.Clear();
        BoatOpenTimes.AddRange(data.TimeSlot);
    }

    public int GetCurrentTakeWishingPrice()
    {
        if (GetFacilityPrice(FacilityType.TwishTree) is not { } prices)
            return WishingPrice > 0 ? WishingPrice : TableManager.Instance.GetFacilityByID((int)FacilityType.TwishTree)?.DoublePrice ?? 0;
        WishingPrice = prices.CouplePrice;
        return prices.IsFirstCouple && CurrentCpWishingCount == 0 ? prices.FirstCouplePrice : prices.CouplePrice;
    }

    public void TryTrackChessMove()
    {
        if (hasTrackChessMove) return;
        hasTrackChessMove = true;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("track_name", "chess_move"));
    }
}
