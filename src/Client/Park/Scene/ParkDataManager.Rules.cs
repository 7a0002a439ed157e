using DefProto;

namespace Client;

/// <summary>What the player may do on a ride, what rides cost, and when they are open.</summary>
public sealed partial class ParkDataManager
{
    private const int ExitPause = 500;

    private readonly Dictionary<int, FacilityData> m_FacilityData = [];
    private bool mayGetOff = true;
    private bool hasTrackChessMove;

    public bool PopUpBucketIsAnimation { get; set; }

    public List<FacilityData.Types.TimeSlot> BoatOpenTimes { get; } = [];

    public int WishingPrice { get; private set; }

    /// <summary>How many wishes the couple has made since it became one.</summary>
    public int CurrentCpWishingCount { get; set; }

    public SCCoupleLevelDetail? CoupleLevelDetail { get; set; }

    public bool IsShowRightUI() =>
        SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene
        || CurrentFacilityState is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.TbasketballMachine);

    /// <summary>Nobody moves before the park has told of its rides, nor while one moves them.</summary>
    public bool IsEnableMoveGrabJumpBtnClick() =>
        FerrisWheels.Count > 0 && !PopUpBucketIsAnimation
        && CurrentFacilityState is not (FacilityType.TtrainStation or FacilityType.TferrisWheel)
        && !(CurrentFacilityState == FacilityType.TpopUpBucket && CurrentFacilityPopUpType != Facility.Types.ModelType.Mtidle);

    public bool IsEnableGrabBtnClick() => CurrentFacilityState != FacilityType.TpopUpBucket;

    public bool IsEnableJumpBtnClick() => CurrentFacilityState is not (FacilityType.TpopUpBucket or FacilityType.Tbench);

    public bool IsShowFerrishWheelColicer() =>
        LastFacilityState == FacilityType.TferrisWheel || FacilityWaitingState != FacilityWaitingEnum.FerrisWheelWaiting;

    /// <summary>On a ride or in the own ceremony, to be looked at: what can wait does, and nothing covers the view.</summary>
    public bool IsOnRide =>
        CurrentFacilityState is FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.Tcarousel
        || GameManager.Instance.selfPlayer?.OwnFacility is
            FacilityType.TturboDrop or FacilityType.TmanCannon or FacilityType.Tboat or FacilityType.TbecomeCouple;

    /// <summary>On a seat that one may leave at will, now.</summary>
    public bool IsSeated => LooksUpFromBoard || !PopUpBucketIsAnimation && CurrentFacilityPopUpType == ModelType.Mtidle
        && Array.Exists(rides, ride => ride.Mark is { EndsByWalking: true } mark && mark.Kind == CurrentFacilityState);

    /// <summary>In the middle of a game for two that ends when one of them gets up.</summary>
    public bool IsAtBucket => CurrentFacilityPopUpType != ModelType.Mtidle;

    /// <summary>Still seated at a chessboard, and free to go.</summary>
    private bool LooksUpFromBoard => CurrentFacilityState == FacilityType.Tchessboard
        && GameManager.Instance.selfPlayer is { IsInBoardView: false, PlayingGobang: not null };

    /// <summary>Who walks gets up from a bench or out of a bucket, but not in the middle of a game.</summary>
    public void MoveInput()
    {
        if (!mayGetOff || !IsSeated) return;
        if (LooksUpFromBoard)
        {
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.QuitPlayGobang();
            return;
        }
        mayGetOff = false;
        TimerScheduler.Instance.DelayCall(ExitPause, () => mayGetOff = true);
        GameService.Instance.OnSendCSFacilityExit(CurrentFacilityState, CurrentBuildingId);
    }

    /// <summary>Takes another seat; who clicks on their own stays on it.</summary>
    public void ChangeSeat(int buildingId, Action sitDown)
    {
        if (!IsSeated || CurrentBuildingId != buildingId) StandUp(sitDown);
    }

    /// <summary>Gets up first, where the player sits.</summary>
    public void StandUp(Action then)
    {
        if (IsSeated)
            GameService.Instance.OnSendCSFacilityExit(CurrentFacilityState, CurrentBuildingId, _ => FrameRoutineMgr.StartRoutine(GoOn()));
        else then();

        // The answer comes before the news that the seat is free.
        System.Collections.IEnumerator GoOn()
        {
            for (var since = World.Current.Time.Now; IsSeated && World.Current.Time.Now < since + ExitPause / 1000f;) yield return null;
            then();
        }
    }

    /// <summary>The server's prices for a ride, or none.</summary>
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
