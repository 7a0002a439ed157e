/*
 * Takes the player through a ride: TakeTrain offers the choices, RideAlone or an accepted
 * invitation leads to ReadySelfTrain, and CheckStartSelfTrain schedules StartSelfTrain for the
 * server's departure time. When the carriage reaches its end, OnStopSelfTrain undoes what the ride
 * changed. The field currentSelfTrain holds the ride from seating to the end; while it is set, no
 * trains are created for other players, and delayed calls compare it with their own ride to see
 * whether they still apply. Clear must run when the park is left.
 */
using DefProto;

namespace Client;

/// <summary>Manages the player's rides on the park's train, alone or with a companion.</summary>
public sealed partial class TrainController
{
    private const int StationId = 0;
    private const string Railway = "world/env/RomanticPark/Carriage/";
    private const string RideFailed = "乘坐失败，请重试";

    private readonly SceneParkController sceneParkController;
    /// <summary>
    /// A hidden template. CreateTrain copies it for each ride, so several trains can run at once.
    /// </summary>
    private readonly SceneObject? train;

    /// <summary>The train that stands at the platform while no ride is under way.</summary>
    private readonly SceneObject? restingTrain;

    /// <summary>
    /// Where riders are put after a ride. LookAtPhotoBoard also measures its direction from here.
    /// </summary>
    private readonly Vector3 endPos = new(-50, 2.65f, -40);
    private int singlePrice;
    /// <summary>
    /// True from the moment the server accepts an invitation until StopWaitingForReply.
    /// </summary>
    private bool waittingInvite;
    /// <summary>
    /// Null unless the player is seated in a train, whether it is still waiting or already moving.
    /// </summary>
    private DynamicTrain? currentSelfTrain;

    public TrainController(SceneParkController sceneParkController)
    {
        this.sceneParkController = sceneParkController;
        FindPhotoCameras();
        train = World.Current.Find(Railway + "Carriage_Line");
        restingTrain = World.Current.Find(Railway + "Train");
        if (train is not null) train.IsActive = false;
        var events = EventDispatcher.Instance;
        events.AddListener<IDictionary<int, TrainStationState>>(EventType.ParkTrainStationStateUpdate, OnParkTrainStationStateUpdate);
        events.AddListener<FacilityType, FacilityType>(EventType.ParkFacilityUpdate, OnParkSelfStateUpdate);
        events.AddListener<SCFacilityInvitePush>(EventType.ParkTrainStationInviteAgree, OnSelfAgree);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        EmptyPhotoFolder();
        InitPrice();
    }

    public static FacilityType Type => FacilityType.TtrainStation;

    public int doublePrice { get; private set; }

    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds();

    private static SelfPlayer? Self => GameManager.Instance.selfPlayer;

    public void Clear()
    {
        // Takes off the listeners added in the constructor, so that events no longer reach this
        // controller after the park is left.
        EventDispatcher.RemoveListenersOf(this);
        StopWaitingForReply();
        // Turn the voice chat with people nearby back on. It was turned off because the player was riding alone.
        if (currentSelfTrain is { single: true }) GuestVoiceManager.Instance.ForbiddenGuestVoice(false, this);
        // Hide the gift button, because the main screen stays open when the player leaves the park.
        if (currentSelfTrain is { single: false }) CloseGiftWindow();
        // Timers for departures may still be pending. With the field null and the dictionary
        // empty, their checks fail and they do nothing.
        currentSelfTrain = null;
        currentOtherTrains.Clear();
    }

    /// <summary>When the player walks up to the train, asks whether they want to ride.</summary>
    public void TakeTrain(SelfPlayer selfPlayer, Collider zone)
    {
        // The player is moved back from the entrance first, even if they turn out to be unable to
        // ride at the moment.
        if (zone.Object.GetBelow<BoxCollider>() is { } wall)
            selfPlayer.StepBackFromEntrance(wall.GetClosestPoint(selfPlayer.Transform.Position));
        if (!selfPlayer.CheckSelfCanInteractable()) return;
        // Prices are looked up again for each question, because they may have changed since the
        // controller was created.
        InitPrice();
        SceneParkController.AskToRide(
            Type, "您是否想要乘坐" + SceneParkController.FacilityTypeToName(Type), null,
            SceneParkController.CreatePaidChoice("单人出发", "X", singlePrice, "single_carriage", null, () => RideAlone(selfPlayer)),
            new UIMsgSecondaryBtnItem.SecondaryItemData
            {
                BtnTxtInfo = "邀请好友",
                showEnum = UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
                ExpenditureTxtInfo = SceneParkController.FormatPrice("X", doublePrice),
                OnBtnClickAction = AskWhomToInvite,
            });
    }

    private void InitPrice() => (singlePrice, doublePrice) = SceneParkController.FindPrices(Type, singlePrice, doublePrice);

    /// <summary>
    /// The voice is muted and the player seated only after the server has accepted the start. The
    /// player is passed as player 2, since a lone rider uses the second seat.
    /// </summary>
    private void RideAlone(SelfPlayer self) => GameService.Instance.OnSendCSFacilityStart(
        Type, StationId, ModelType.Mtidle, 0, 0,
        _ =>
        {
            GuestVoiceManager.Instance.ForbiddenGuestVoice(true, this);
            ReadySelfTrain(null, self, true);
            Track(singlePrice, "");
        },
        (code, _) => RefusalTexts.ShowInviteeRefusal(code, RideFailed));

    /// <summary>
    /// For a shared ride, the inviter sends the report with the double price, and the accepting
    /// side sends none. A lone ride has an empty companion and no room_id.
    /// </summary>
    private static void Track(int cost, string companionUid, string? room = null)
    {
        var report = new Dictionary<string, string>
        {
            ["game_type"] = "TtrainStation",
            ["together_uid"] = companionUid,
            ["start_uid"] = DataManager.Instance.uid.ToString(),
            ["cost"] = cost.ToString(),
        };
        if (room is not null) report["room_id"] = room;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PARK_PLAY, report);
    }

    /// <summary>Seats the riders in a train at the platform. The server decides when it leaves.</summary>
    private void ReadySelfTrain(Player? player1, Player? player2, bool isAlone)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, Type, ParkGuide.Types.FacilityRecordType.FrtPlayed);
        // Keep the player busy until the ride ends on their screen, which can be later than on the server.
        GameManager.Instance.BeginTask(this, ScreenControls.All);
        sceneParkController.CloseMap();
        // Other players' trains are removed before the own one appears, and
        // OnParkTrainStationStateUpdate creates no new ones during the ride.
        StopAllOtherTrain();
        if (CreateTrain() is not { } ride) return;
        currentSelfTrain = ride;
        ride.single = isAlone;
        ride.train.IsActive = true;
        (ride.uid1, ride.uid2) = (player1?.playerData.uid ?? 0, player2?.playerData.uid ?? 0);
        (ride.p1Name, ride.p2Name) = (player1?.playerData.nick_name ?? "", player2?.playerData.nick_name ?? "");
        Seat(player2, ride.seat2);
        Seat(player1, ride.seat1);
        // Look at the train diagonally from the front, so that neither rider hides the other.
        if (ride.seat2?.Transform is { } seat) CameraController.Instance?.LookForward(seat.Right - 0.8f * seat.Forward, 5);
        ShowRestingTrain();
        // Cleared at each boarding, so that the photo board shows pictures of the latest ride.
        EmptyPhotoFolder();
        // The server's data about this ride may have arrived before the riders were seated. If
        // not, OnParkSelfStateUpdate checks again later.
        CheckStartSelfTrain();
    }

    private void OnParkSelfStateUpdate(FacilityType currentRide, FacilityType previousRide)
    {
        if (currentRide == Type) CheckStartSelfTrain();
    }

    /// <summary>
    /// Looks for the train whose passengers include the player, and schedules its departure. It can
    /// be called repeatedly: without a ride, or once trainProto is set, it returns, so a ride is
    /// scheduled only once.
    /// </summary>
    private void CheckStartSelfTrain()
    {
        if (currentSelfTrain is not { trainProto: null } ride) return;
        var own = ParkDataManager.Instance.TrainStationStates.Values
            .SelectMany(station => station.Trains.Values).FirstOrDefault(state => state.PlayerId.Contains(DataManager.Instance.uid));
        if (own is null) return;
        ride.trainProto = own;
        TimerScheduler.Instance.CallAt(own.BeginTimestamp, () =>
        {
            // The player may have left the park before the departure, or be in a different ride by
            // then.
            if (currentSelfTrain == ride) StartSelfTrain(ride);
        });
    }

    private void StartSelfTrain(DynamicTrain ride)
    {
        // The companion is looked up at departure, so the gift button appears only if the other
        // rider is still present.
        if (FindCompanion() is not null) OfferGift(ride);
        if (ride.train.Get<Carriage>() is { } carriage)
        {
            carriage.dynamicTrain = ride;
            // Set before Run, so that the callback is in place however the ride goes.
            carriage.endCallBack = _ => OnStopSelfTrain();
            carriage.Run(true, true, TakePhoto);
        }
        GameManager.Instance.SetMusicPaused(this, true);
        if (ride.train.FindBelow("Camera") is { } view) CameraController.Instance?.WatchCarriage(view);
        PreparePhotos(ride);
    }

    /// <summary>
    /// Reverses the steps of ReadySelfTrain and StartSelfTrain: camera, music, voice, seats, photo
    /// mask and, last of all, the task that kept the player busy.
    /// </summary>
    private void OnStopSelfTrain()
    {
        photoCameras.Clear();
        CameraController.Instance?.EndWatchCarriage();
        GameManager.Instance.SetMusicPaused(this, false);
        GameService.Instance.OnSendCSFacilityExit(Type, StationId);
        if (currentSelfTrain is { } ride)
        {
            // A lone ride muted the voices of people nearby, while a shared ride joined a voice
            // room, so each has its own way back.
            if (ride.single)
            {
                GuestVoiceManager.Instance.ForbiddenGuestVoice(false, this);
            }
            else
            {
                CloseGiftWindow();
                sceneParkController.ExitFacilityVoice();
            }
            RemoveTrain(ride);
            // Must be cleared before ShowRestingTrain, which keeps the platform train hidden as
            // long as a ride is set.
            currentSelfTrain = null;
            ShowRestingTrain();
        }
        LookAtPhotoBoard();
        GameManager.Instance.AskWhenFree(this, () => UIManager.Instance.ShowMsgBox("您可以前往拍照亭查看相片", "好的"));
        RemovePhotoMask();
        GameManager.Instance.EndTask(this);
    }

    /// <summary>Turns the camera to the photo board after a ride.</summary>
    private void LookAtPhotoBoard()
    {
        if (World.Current.FindTagged(Global.TAG_CarriagePhoto) is not [var board, ..]) return;
        // The height is dropped, so that the direction from the platform to the board is level
        // before it is rotated.
        var direction = (board.Transform.Position - endPos) with { Y = 0 };
        CameraController.Instance?.LookForward(Vector3.Transform(direction, Angle.ToRotation(0, 20, 0)), 5);
    }

    /// <summary>
    /// Returns null if the park has no train template. The caller switches the copy on, which lets
    /// other players' trains wait unseen until they depart.
    /// </summary>
    private DynamicTrain? CreateTrain()
    {
        if (train?.CopyTo(train.Parent, keepPlace: true) is not { } copy) return null;
        return new DynamicTrain(copy, copy.FindBelow("sit1"), copy.FindBelow("sit2"));
    }

    private static void Seat(Player? player, SceneObject? seat)
    {
        if (seat is not null) player?.SitDown(seat.Transform);
    }

    /// <summary>Removes a train, and puts riders who are still in it on the platform.</summary>
    private void RemoveTrain(DynamicTrain ride)
    {
        // A train that has already been destroyed is ignored, so this can be called again for the
        // same ride.
        if (!ride.train.IsAlive) return;
        var carriage = ride.train.Get<Carriage>();
        // Riders leave before the train is destroyed, because their seats are parts of it.
        PutRiderOnPlatform(ride.uid1, carriage?.GetSeat1Player());
        PutRiderOnPlatform(ride.uid2, carriage?.GetSeat2Player());
        ride.train.IsActive = false;
        ride.train.Destroy();
    }

    private void PutRiderOnPlatform(long riderUid, Player? seatedPlayer)
    {
        // Skips an empty seat, and a rider who is no longer the player known under this uid, for
        // example after leaving the park.
        if (seatedPlayer is null || GameManager.Instance.GetPlayer(riderUid) != seatedPlayer) return;
        seatedPlayer.Object.IsActive = true;
        seatedPlayer.GetUp();
        seatedPlayer.ForceSetPosition(seatedPlayer.FindStandingPlace(endPos));
    }

    /// <summary>
    /// The platform train is visible only while neither the player nor anyone else has a train.
    /// Call this after each change to those two.
    /// </summary>
    private void ShowRestingTrain()
    {
        if (restingTrain.IsAlive()) restingTrain.IsActive = currentSelfTrain is null && currentOtherTrains.Count == 0;
    }

    /// <summary>A ride on the train, with its riders.</summary>
    public sealed class DynamicTrain(SceneObject train, SceneObject? seat1, SceneObject? seat2)
    {
        public SceneObject train { get; } = train;

        public SceneObject? seat1 { get; } = seat1;

        public SceneObject? seat2 { get; } = seat2;

        /// <summary>
        /// 0 if the rider is alone, because that rider is stored in uid2.
        /// </summary>
        public long uid1;
        public long uid2;
        public string p1Name = "";
        public string p2Name = "";
        public bool single;
        /// <summary>
        /// The server's key for another player's train, also used in currentOtherTrains. It isn't
        /// set for the player's own ride.
        /// </summary>
        public long trainId;

        /// <summary>The server's data about the player's own ride, or null for other players' rides.</summary>
        public TrainStationState.Types.Train? trainProto;
    }
}
