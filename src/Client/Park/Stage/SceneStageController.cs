namespace Client;

/// <summary>The scene controller for the stage, where players sing, and others listen from chairs.</summary>
[SceneController(SceneType.StageScene)]
public sealed class SceneStageController : SceneController
{
    private const string Wall = "Stage_dance_Collider";
    private const int Places = 10;

    /// <summary>Time in milliseconds until a new singer gets applause.</summary>
    private const int ApplauseDelay = 2000;

    private readonly Vector3 outStagePos = new(0, 0, 13);
    private readonly Vector3 inStagePos = new(0, 1.2f, 29);
    private readonly SceneObject? stageTVContainer = World.Current.FindByName("StageTVContainer");
    private readonly List<GuestChair> guestChairs = World.Current.FindAll<GuestChair>(inactiveToo: true);
    private SceneObject? stageTVObj;

    public SceneStageController() : base(SceneType.StageScene)
    {
        UpdateStageTV();
        AllowInvitationsAfterLoading();
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SelfExitStage, OnSelfExitStage);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, ApplaudNewSingers);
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

    public GuestChair? GetChair(int chairId) => guestChairs.Find(chair => chair.ID == chairId);

    public bool HasPlayerInChair(int chairId) => GetChair(chairId)?.SitDownPlayer is not null;

    public void SetGuestChairsActive(bool active)
    {
        foreach (var chair in guestChairs) chair.Object.IsActive = active;
    }

    /// <summary>Returns the chair on which another player is sitting, or null if there is none.</summary>
    public GuestChair? FindChairOf(OtherPlayer player) => guestChairs.Find(chair =>
        (chair.SitDownPlayer == player || chair.IsFree) && chair.Object.IsActive && chair.IsOccupiedBy(player));

    public void SetSingingContestActive(bool isActive)
    {
        if (isActive) OnSingerActivityStart();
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

    /// <summary>Returns whether the player has to step onto or off the stage to reach a point.</summary>
    public bool MustCrossStageEdge(Collider zone, Vector3 goal) =>
        zone.Object.Name == Wall && goal.Y > inStagePos.Y / 2 != DataManager.Instance.IsPlayerOnStage(DataManager.Instance.uid);

    /// <summary>If the player has been knocked off the stage, tells the server that they have left it.</summary>
    public void OnLeftIgnoredZone(SelfPlayer self, Collider zone)
    {
        var place = self.Transform.Position;
        var isOutside = Vector3.Distance(place, inStagePos) > Vector3.Distance(zone.GetClosestPoint(place), inStagePos);
        if (zone.Object.Name == Wall && isOutside && DataManager.Instance.IsPlayerOnStage(self.playerData.uid))
            GameService.Instance.ExitStage();
    }

    /// <summary>Asks a player at the edge of the stage whether they want to step onto it or leave it.</summary>
    [Zone(Wall)]
    private void SwitchOnStage(SelfPlayer self, Collider stageEdge)
    {
        var isOnStage = DataManager.Instance.IsPlayerOnStage(self.playerData.uid);
        AskQuestion(isOnStage ? "是否离开舞台" : "是否登上舞台", isOver: () => DataManager.Instance.IsPlayerOnStage(self.playerData.uid) != isOnStage,
            answer =>
        {
            if (!self.IsAlive) return;
            if (answer is not 0)
            {
                MoveBackFromEdge(self, isOnStage);
                TrackStageChoice(isOnStage, isOnStage);
            }
            else if (isOnStage)
            {
                GameService.Instance.ExitStage();
                TrackStageChoice(isOnStage, false);
                TrackStagePosition(false);
            }
            else
            {
                TrackStageChoice(isOnStage, true);
                StepOntoStage(self);
            }
        });
    }

    [Zone("GuestChairCollider")]
    private void TryToSitDown(SelfPlayer self, Collider chairZone)
    {
        if (chairZone.Object.GetAbove<GuestChair>() is not { IsFree: true } chair) return;
        AskQuestion("是否要登上嘉宾席?", isOver: () => !chair.IsFree, answer =>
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

    private static void TrackStageChoice(bool isOnStage, bool wantsToBeOnStage) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_STAGE_OPTION, ("cur_pos", FormatFlag(isOnStage)), ("option", FormatFlag(wantsToBeOnStage)));

    private static void TrackStagePosition(bool isOnStage) =>
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_POS, ("pos", FormatFlag(isOnStage)));

    private static string FormatFlag(bool on) => (on ? 1 : 0).ToString();

    /// <summary>Asks the player a question, and stops them from moving until they answer.</summary>
    /// <param name="isOver">The question closes when this returns true.</param>
    private static void AskQuestion(string question, Func<bool> isOver, Action<object> onAnswer)
    {
        if (UIManager.Instance.ShowMsgBox(question, "是|否", onAnswer) is not { } box) return;
        GameManager.Instance.BeginTask(box);
        AutoClose.When(box, isOver);
    }

    private void StepOntoStage(SelfPlayer self) => GameService.Instance.EnterStage(
        () =>
        {
            if (!self.IsAlive) return;
            self.ForceSetPosition(FindPlaceOnStage(self));
            self.ForceSetRotation(-180);
            TrackStagePosition(true);
        },
        (_, _) =>
        {
            if (!self.IsAlive) return;
            MoveBackFromEdge(self, isOnStage: false);
            Util.ShowFlyText("当前舞台人数过多");
        });

    /// <summary>Returns a free place on the stage. Singers stand side by side, beginning in the middle.</summary>
    private Vector3 FindPlaceOnStage(SelfPlayer self)
    {
        var others = self.FindStandingPeople();
        return Enumerable.Range(0, Places)
            .Select(number => inStagePos + new Vector3((number + 1) / 2 * StandingPlaces.ElbowRoom * (number % 2 == 0 ? 1 : -1), 0, 0))
            .FirstOrDefault(place => StandingPlaces.IsFree(place, others), inStagePos);
    }

    /// <summary>Moves the player away from the edge of the stage, back to the side that they came from.</summary>
    private void MoveBackFromEdge(SelfPlayer self, bool isOnStage)
    {
        var place = inStagePos + (self.Transform.Position - inStagePos) * (isOnStage ? 0.9f : 1.1f);
        self.ForceSetPosition(place with { Y = (isOnStage ? inStagePos : outStagePos).Y });
    }

    private void OnSelfExitStage()
    {
        var random = World.Current.Random;
        var place = new Vector3(random.Next(-5, 5), 0, outStagePos.Z + random.Next(-5, 5));
        if (GameManager.Instance.selfPlayer is { } self) self.ForceSetPosition(self.FindStandingPlace(place));
    }

    /// <summary>
    /// Plays applause when someone steps onto the stage and stays there. Otherwise, guests who leave at once could drown out a song, and
    /// nobody would see who they are.
    /// </summary>
    private void ApplaudNewSingers(List<long> singers, List<long> previousSingers)
    {
        var newSingers = singers.Except(previousSingers).ToList();
        if (newSingers.Count == 0) return;
        RunAfter(ApplauseDelay, () =>
        {
            if (newSingers.Exists(DataManager.Instance.IsPlayerOnStage)) SoundManager.Instance.Play("applause");
        });
    }

    private void OnActivityStateChanged(ActivityState previousState) => UpdateStageTV();
}
