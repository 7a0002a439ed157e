/*
 * Runs a visit to the dog's home from the first data to the exit. The constructor hides the food
 * bowl and subscribes to events, and the first PetDogInfoUpdate calls Begin, which opens the main
 * screen and either creates the dog or starts the adoption. Later updates create the dog once the
 * player has one, and DealPetDogState then brings the mode in line with the house data. petDog is
 * null until the dog is created, so the methods that use it check it first.
 */
using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client;

/// <summary>Controls the scene of the dog's home. Players are invisible there, and see only the dog.</summary>
[SceneController(SceneType.PetHomeScene)]
public sealed partial class ScenePetHomeController : SceneController
{
    private const int MoodTime = 5000;
    private static readonly Vector3 OutOfSight = new(100, 0, 0);
    private static readonly Vector3 InBath = new(11.6f, 0, -1.512f);
    private static readonly Vector3 BathAngles = new(0, 90, 0);

    /// <summary>
    /// Set by the first PetDogInfoUpdate, so that Begin runs once for this controller.
    /// </summary>
    private bool hasInit;
    /// <summary>
    /// Set when a dog has just been adopted, and cleared when the first close-up opens the guide.
    /// </summary>
    private bool needShowRotateGuide;
    /// <summary>
    /// The dog's place and direction before the bath, for SetPetInBathRoom to restore.
    /// </summary>
    private Vector3 m_RecordPos;
    private Vector3 m_RecordAngle;

    public ScenePetHomeController() : base(SceneType.PetHomeScene)
    {
        GameManager.Instance.StopSceneInvitee = true;
        (lastStageOpenState, lastActState) = (DataManager.Instance.stageOpen, DataManager.Instance.activityState);
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SelfPlayerFirstSetPosition, OnSelfPositionSet);
        events.AddListener(EventType.PetDogInfoUpdate, OnDogInfoChanged);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersEnteredScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayersLeftScene);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
        events.AddListener(EventType.DismissCouple, LeaveAfterSeparation);
        events.AddListener<SCPetHouseAddFeelPush>(EventType.PetDogAddFeel, OnMoodIncreased);
        // The search includes inactive objects, so the bowl is found even if the scene starts with
        // it hidden. It stays hidden until CreatePetDog shows it.
        DogFoodBowl = World.Current.FindFirst<CPDogFood>(inactiveToo: true);
        DogFoodBowl?.Object.IsActive = false;
    }

    public CPDogMainUI? mainUI { get; private set; }

    public PetModel CurrentMode { get; private set; }

    public PetModel LastMode { get; private set; }

    /// <summary>Whether the player has no dog yet, and can choose one.</summary>
    public bool IsAdopting { get; private set; }

    public PetDog? petDog { get; private set; }

    public CPDogFood? DogFoodBowl { get; }

    public bool lastStageOpenState { get; private set; }

    public ActivityState lastActState { get; private set; }

    /// <summary>
    /// The last action received, kept even if the table has no row for it or there is no dog to
    /// play it.
    /// </summary>
    public SCPetHouseActionPush? ActionInfo { get; private set; }

    private static PetDataManager Pets => PetDataManager.Instance;

    public override void Clear()
    {
        base.Clear();
        // Stops speech recognition, which would otherwise go on passing phrases to this controller
        // after the scene is gone.
        StopLiseningCmd();
        Util.DestroySceneObject(mainUI);
        Pets.OnPetSceneClear();
    }

    public void ActivityNotice(Activity? activity)
    {
        if (activity is null) return;
        lastStageOpenState = activity.StageState == Stage.Types.State.Open;
        // The cast goes through the number, so the values of both enums have to match.
        lastActState = (ActivityState)(int)activity.Phase;
    }

    public void OnPetHomeActionPush(SCPetHouseActionPush push)
    {
        ActionInfo = push;
        if (TableManager.Instance.GetPetActionsByID(push.Action) is { } row) petDog?.PlayAction(row, push);
    }

    /// <summary>Moves the dog to the bath, or back to where it was before.</summary>
    public void SetPetInBathRoom(bool isInBathRoom)
    {
        // Entering and leaving must alternate. Entering records the dog's place, so a second entry
        // would record the bath itself, and leaving without an entry would put the dog at zero.
        if (petDog is not { } dog) return;
        if (isInBathRoom)
        {
            (m_RecordPos, m_RecordAngle) = (dog.Transform.Position, dog.Transform.Angles);
            dog.ForceBreakCurrentAction();
            // A sitting dog would stay seated in the bath, so let it stand up first.
            dog.StandUp();
        }
        dog.Transform.Position = isInBathRoom ? InBath : m_RecordPos;
        dog.Transform.Rotation = Angle.ToRotation(isInBathRoom ? BathAngles : m_RecordAngle);
    }

    public Vector3 GetFoodBowlPosition() => DogFoodBowl?.Transform.Position ?? Vector3.Zero;

    private static void Hide(Player player) => player.ForceSetPosition(OutOfSight);

    private void OnSelfPositionSet()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        Hide(self);
        // The player is frozen one frame after being moved away, and may no longer exist by then.
        TimerScheduler.Instance.CallInNextFrame(() =>
        {
            if (!self.IsAlive) return;
            self.Freeze();
            self.PauseSyncWithService(this);
        });
    }

    private void OnPlayersEnteredScene(List<Player> players)
    {
        var data = DataManager.Instance;
        foreach (var player in players)
        {
            Hide(player);
            player.PauseSyncWithService(this);
            // The flag lives in a singleton and not in this controller, so a partner who leaves
            // and returns is counted once.
            if (player.playerData.uid != data.CPId || PetHomeVisits.Instance.IsPartnerVisitReported) continue;
            PetHomeVisits.Instance.IsPartnerVisitReported = true;
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_CP_PET_HOME, ("cpid", data.CpAccount), ("cpuid", data.CPId));
        }
    }

    /// <summary>Tells the player that their partner has left, unless the partner has gone for a walk with the dog.</summary>
    private void OnPlayersLeftScene(List<Player> players)
    {
        if (!Pets.IsPartnerWalkingDog) players.ForEach(player => player.ShowLeftMessage());
    }

    /// <summary>
    /// The first update only starts the visit, because Begin creates the dog and sets the mode
    /// itself. A later update without a dog object but with HasPet means that the player has just
    /// adopted one.
    /// </summary>
    private void OnDogInfoChanged()
    {
        if (!hasInit)
        {
            hasInit = true;
            Begin();
            return;
        }
        if (petDog is null && Pets.HasPet) CreatePetDog();
        DealPetDogState();
    }

    private void Begin()
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UICPDogMain) is { } screen)
        {
            mainUI = screen.Get<CPDogMainUI>();
            UIManager.Instance.OpenLevelWindow(screen);
        }
        if (Pets.HasPet)
        {
            CreatePetDog();
            DealPetDogState();
            return;
        }
        // Without a dog, the main screen's views stay hidden behind the welcome window, and the
        // next update with HasPet ends the adoption.
        IsAdopting = true;
        mainUI?.HideAllView();
        UIManager.Instance.OpenPopWindow(UIDef.PetHomeWelcome);
    }

    /// <summary>
    /// Needs the pet data to be present. Callers run DealPetDogState afterwards, because this
    /// method doesn't enter a mode.
    /// </summary>
    private void CreatePetDog()
    {
        if (IsAdopting)
        {
            IsAdopting = false;
            // Forgets the mode used during adoption. If CurrentMode were still PmInteractive and
            // the house data said the same, DealPetDogState would skip the change, and neither the
            // camera nor the guide would react.
            CurrentMode = LastMode = PetModel.PmIdle;
            needShowRotateGuide = true;
            PetDataManager.Track("get_pet");
            UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.ALL);
        }
        petDog = PetDog.CreateDog();
        petDog.SetShowModel(Pets.PetDogData?.Aspect);
        // The house data stores a place on the floor, so its Y becomes the depth: (2, 3) gives (2,
        // 0, 3). Without a place the dog starts at zero.
        petDog.Transform.Position = Pets.PetHouseInfo?.PetPos is { } place ? new Vector3(place.X, 0, place.Y) : Vector3.Zero;
        DogFoodBowl?.Object.IsActive = true;
        // Comes last, so that listeners find the dog placed and the bowl visible.
        EventDispatcher.Instance.DispatchEvent(EventType.AfterPetDogInit);
    }

    private void OnMoodIncreased(SCPetHouseAddFeelPush push)
    {
        if (petDog is not { } dog) return;
        // Chooses where the effect appears. A part that isn't listed gives null, and the effect
        // then appears at the dog's own position.
        var part = push.Part switch
        {
            PetHouse.Types.TouchPart.TpHead or PetHouse.Types.TouchPart.TpHead2 or PetHouse.Types.TouchPart.TpIdle => dog.ModelHeadObj,
            PetHouse.Types.TouchPart.TpBackLeft or PetHouse.Types.TouchPart.TpBackRight or PetHouse.Types.TouchPart.TpBelly =>
                dog.ModelBodyObj,
            PetHouse.Types.TouchPart.TpJaw => dog.ModelChinObj,
            _ => null,
        };
        if (ResourceManager.Instance.LoadSceneObject(UIDef.EffectPetMood) is not { } effect) return;
        effect.Transform.Position = (part?.Transform ?? dog.Transform).Position;
        effect.DestroyAfter(MoodTime);
    }

    /// <summary>Sends the player back to the park after the couple has separated, as soon as the player is free.</summary>
    private void LeaveAfterSeparation() =>
        GameManager.Instance.AskWhenFree(this, () => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));

    private void OnExitScene(SceneType nextScene)
    {
        // The event also reaches this controller if another one is current, and then the voice
        // room must be left alone.
        if (SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>() == this)
            GuestVoiceManager.Instance.RequestExitRoom(VoiceRoomManager.VoiceRoomType.PetHomeRoom, false, false);
    }
}
