namespace Client;

/// <summary>The stage: its screen, who may step on it, and the chairs of the guests.</summary>
[SceneController(SceneType.StageScene)]
public sealed class SceneStageController : SceneController
{
    private const string Wall = "Stage_dance_Collider";
    private const int Places = 10;

    private readonly Vector3 outStagePos = new(0, 0, 13);
    private readonly Vector3 inStagePos = new(0, 1.2f, 29);
    private readonly SceneObject? stageTVContainer = World.Current.FindByName("StageTVContainer");
    private readonly List<GuestChair> guestChairs = World.Current.FindAll<GuestChair>(inactiveToo: true);
    private SceneObject? stageTVObj;

    public SceneStageController() : base(SceneType.StageScene)
    {
        UpdateStageTV();
        AllowInvitations();
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SelfExitStage, OnSelfExitStage);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, Greet);
    }

    public void UpdateStageTV()
    {
        var name = "StageTV" + GetStageTVName();
        if (stageTVContainer is null || stageTVObj?.Name == name) return;
        Util.DestroySceneObject(stageTVObj);
        stageTVObj = ResourceManager.Instance.LoadSceneObject($"Assets/GameRes/SceneItem/StageTV/Prefabs/{name}.prefab");
        if (stageTVObj is null) return;
        stageTVObj.Name = name;
        stageTVObj.SetParent(stageTVContainer);
    }

    public GuestChair? GetChair(int id) => guestChairs.Find(chair => chair.ID == id);

    public bool HasPlayerInChair(int id) => GetChair(id)?.SitDownPlayer is not null;

    public void SetGuestChairsActive(bool active)
    {
        foreach (var chair in guestChairs) chair.Object.IsActive = active;
    }

    /// <summary>Where somebody else sits.</summary>
    public GuestChair? FindChairOf(OtherPlayer guest) => guestChairs.Find(chair =>
        (chair.SitDownPlayer == guest || chair.IsFree) && chair.Object.IsActive && chair.IsUnder(guest));

    public void ShowSinging(bool goesOn)
    {
        if (goesOn) OnSingerActivityStart();
        else OnSingerActivityEnd();
    }

    public void OnSingerActivityStart() => SetGuestChairsActive(true);

    public void OnSingerActivityEnd()
    {
        SetGuestChairsActive(false);
        foreach (var chair in guestChairs)
        {
            if (chair.SitDownPlayer is { IsAlive: true } guest) guest.StandUp();
        }
    }

    /// <summary>Whether the wall round the stage lies between the player and where they are going: nobody passes it unasked.</summary>
    public bool IsBetween(Collider zone, Vector3 goal) =>
        zone.Object.Name == Wall && goal.Y > inStagePos.Y / 2 != DataManager.Instance.IsPlayerOnStage(DataManager.Instance.uid);

    /// <summary>Who has been knocked off the stage, through the wall, does not sing on from the lawn.</summary>
    public void OnPassed(SelfPlayer self, Collider wall)
    {
        var place = self.Transform.Position;
        var isOut = Vector3.Distance(place, inStagePos) > Vector3.Distance(wall.ClosestPoint(place), inStagePos);
        if (wall.Object.Name == Wall && isOut && DataManager.Instance.IsPlayerOnStage(self.playerData.uid))
            GameService.Instance.ExitStage();
    }

    /// <summary>The player has walked into the wall round the stage, from either side.</summary>
    [Zone(Wall)]
    private void SwitchOnStage(SelfPlayer self, Collider wall)
    {
        var isOn = DataManager.Instance.IsPlayerOnStage(self.playerData.uid);
        Ask(isOn ? "是否离开舞台" : "是否登上舞台", isOver: () => DataManager.Instance.IsPlayerOnStage(self.playerData.uid) != isOn, answer =>
        {
            if (!self.IsAlive) return;
            if (answer is not 0)
            {
                PutBack(self, isOn);
                TrackChoice(isOn, isOn);
            }
            else if (isOn)
            {
                GameService.Instance.ExitStage();
                TrackChoice(isOn, false);
                TrackPlace(false);
            }
            else
            {
                TrackChoice(isOn, true);
                StepOn(self);
            }
        });
    }

    [Zone("GuestChairCollider")]
    private void TryToSitDown(SelfPlayer self, Collider place)
    {
        if (place.Object.GetAbove<GuestChair>() is not { IsFree: true } chair) return;
        Ask("是否要登上嘉宾席?", isOver: () => !chair.IsFree, answer =>
        {
            if (!self.IsAlive || answer is not 0) return;
            self.ForceSetPosition(chair.SitPosition);
            self.ForceSetRotation(0);
            self.SitDown(chair);
        });
    }

    private static string GetStageTVName() =>
        DataManager.Instance.activityState is ActivityState.Unknown or ActivityState.None
            ? "Default"
            : ActivityManager.Instance.GetCurrentActivityType().ToString();

    private static void TrackChoice(bool isOn, bool wantsOn) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_STAGE_OPTION, ("cur_pos", Digit(isOn)), ("option", Digit(wantsOn)));

    private static void TrackPlace(bool isOn) => TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_POS, ("pos", Digit(isOn)));

    private static string Digit(bool on) => (on ? 1 : 0).ToString();

    /// <summary>Asks a question that holds the player until it is answered, or over.</summary>
    private static void Ask(string question, Func<bool> isOver, Action<object> onAnswer)
    {
        if (UIManager.Instance.ShowMsgBox(question, "是|否", onAnswer) is not { } box) return;
        GameManager.Instance.BeginTask(box);
        AutoClose.When(box, isOver);
    }

    private void StepOn(SelfPlayer self) => GameService.Instance.EnterStage(
        () =>
        {
            if (!self.IsAlive) return;
            self.ForceSetPosition(FindPlace(self));
            self.ForceSetRotation(-180);
            TrackPlace(true);
        },
        (_, _) =>
        {
            if (!self.IsAlive) return;
            PutBack(self, isOn: false);
            Util.ShowFlyText("当前舞台人数过多");
        });

    /// <summary>Singers stand abreast, from the middle on: everybody sees each of them.</summary>
    private Vector3 FindPlace(SelfPlayer self)
    {
        var others = self.FindStanders();
        return Enumerable.Range(0, Places)
            .Select(number => inStagePos + new Vector3((number + 1) / 2 * StandingPlaces.ElbowRoom * (number % 2 == 0 ? 1 : -1), 0, 0))
            .FirstOrDefault(place => StandingPlaces.IsFree(place, others), inStagePos);
    }

    /// <summary>
    /// Out of the wall, to the side that the player came from: onto the stage, not into it, or onto the lawn.
    /// </summary>
    private void PutBack(SelfPlayer self, bool isOn)
    {
        var place = inStagePos + (self.Transform.Position - inStagePos) * (isOn ? 0.9f : 1.1f);
        self.ForceSetPosition(place with { Y = (isOn ? inStagePos : outStagePos).Y });
    }

    private void OnSelfExitStage()
    {
        var random = World.Current.Random;
        var place = new Vector3(random.Next(-5, 5), 0, outStagePos.Z + random.Next(-5, 5));
        if (GameManager.Instance.selfPlayer is { } self) self.ForceSetPosition(self.FindStandingPlace(place));
    }

    /// <summary>Whoever steps on the stage is applauded.</summary>
    private void Greet(List<long> now, List<long> before)
    {
        if (now.Except(before).Any()) SoundManager.Instance.Play("applause");
    }

    private void OnActivityStateChanged(ActivityState last) => UpdateStageTV();
}
