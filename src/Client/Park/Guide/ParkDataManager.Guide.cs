using DefProto;

namespace Client;

/// <summary>
/// The contents of the guide book: pages about rides and activities, and tasks that reward players for collecting stamps.
/// </summary>
public sealed partial class ParkDataManager
{
    /// <summary>
    /// The guide book ignores treasure boxes that disappear within this many milliseconds, because the player might arrive too late.
    /// </summary>
    private const int MaxWalkTime = 20_000;

    /// <summary>Distance at which players stop in front of a treasure box, in units, so that a falling box doesn't land on them.</summary>
    private const float BoxDistance = 1.4f;

    private readonly Dictionary<int, int> serverParkGuideMaxId = [];
    private readonly Dictionary<int, ParkGuideClause> parkGuideInfos = [];
    private readonly Dictionary<int, ParkGuideTask> parkGuideTasks = [];
    private bool prepareParkGuide;

    /// <summary>The pages in the order in which the guide book shows them. Current activities come first.</summary>
    public List<ParkGuideClause> ParkGuideInfoList { get; private set; } = [];

    /// <summary>The tasks in the order in which the guide book shows them. Tasks whose prizes have been claimed come last.</summary>
    public List<ParkGuideTask> ParkGuideTaskList { get; private set; } = [];

    /// <summary>Returns the place to which a page of the guide book leads the player, or null if there is none.</summary>
    public Vector3? FindPageDestination(ParkGuideClause page)
    {
        // Without this check, a page without a position would lead to the centre of the park.
        if (page.FacilityType != FacilityType.Tairdrop) return page.AutoPos is { } position ? (Vector3)position : null;
        var arrival = TimeUtil.GetServerTimeStampToMilliseconds() + MaxWalkTime;
        var box = AirBoxs.Values.FirstOrDefault(box => !box.Claimed && box.DisappearTimestamp > arrival);
        if (box?.DropFallPos is not { } fall) return null;
        var place = new Vector3(fall.X, 0, fall.Z);
        var offset = ((GameManager.Instance.selfPlayer?.Transform.Position ?? place) - place) with { Y = 0 };
        return place + Maths.Normalize(offset) * BoxDistance;
    }

    /// <summary>The kind of new page that the guide book's button announces. Activities take precedence over rides.</summary>
    public ParkGuideType ParkGuideTip { get; set; }

    public bool ParkGuideCanGetReward { get; set; }

    public void PrepareParkGuide()
    {
        prepareParkGuide = true;
        GameService.Instance.FetchParkGuide(info =>
        {
            if (info is not null) UpdateParkGuideData(info);
        });
    }

    public void UpdateParkGuideData(ParkGuide.Types.Info data)
    {
        if (!prepareParkGuide) return;
        ApplyNewestPageIds(data.ParkGuideMaxId);
        if (data.Clauses.Count > 0) ApplyPages(data.Clauses);
        if (data.Tasks.Count > 0) ApplyTasks(data.Tasks);
        JudgeLocalJudgeSprite();
    }

    public ParkGuideClause? GetParkGuideClauseData(int id) => parkGuideInfos.GetValueOrDefault(id);

    public ParkGuideTask? GetParkGuideTask(int id) => parkGuideTasks.GetValueOrDefault(id);

    public ParkGuide.Types.FacilityRecordType GetParkGuideFacilityState(FacilityType facilityType) =>
        parkGuideInfos.Values
            .FirstOrDefault(clause => clause.Type == ParkGuideType.PgtFacility && clause.FacilityType == facilityType)?.State
            ?? default;

    /// <summary>Marks all pages of the guide book as read, because the player has opened the book.</summary>
    public void UpdatelocalParkGuideMaxId()
    {
        if (ParkGuideTip == ParkGuideType.PgtIdle) return;
        if (DataManager.Instance.LocalUserData is { } save)
        {
            foreach (var kind in (int[])[(int)ParkGuideType.PgtFacility, (int)ParkGuideType.PgtActivity])
                if (serverParkGuideMaxId.TryGetValue(kind, out var newest)) save.ParkGuideViewedMaxId[kind] = newest;
            DataManager.Instance.SaveLocalUserData();
        }
        ParkGuideTip = ParkGuideType.PgtIdle;
        RaiseEvent(EventType.ParkGuideTip);
    }

    private static void RaiseEvent(string eventName) => EventDispatcher.Instance.DispatchEvent(eventName);

    private void ApplyNewestPageIds(IDictionary<int, int> newestIds)
    {
        var hasNews = false;
        foreach (var (kind, id) in newestIds)
        {
            serverParkGuideMaxId[kind] = id;
            if (kind >= 3 || (int)ParkGuideTip >= kind) continue;
            var viewed = 0;
            DataManager.Instance.LocalUserData?.ParkGuideViewedMaxId.TryGetValue(kind, out viewed);
            if (viewed >= id) continue;
            ParkGuideTip = (ParkGuideType)kind;
            hasNews = true;
        }
        if (hasNews) RaiseEvent(EventType.ParkGuideTip);
    }

    private void ApplyPages(IDictionary<int, ParkGuideClause> clauses)
    {
        var events = EventDispatcher.Instance;
        var isFirst = parkGuideInfos.Count == 0;
        foreach (var (id, clause) in clauses)
        {
            var known = parkGuideInfos.GetValueOrDefault(id);
            if (known is null && !isFirst) events.DispatchEvent(EventType.ParkGuideAddClause, clause);
            else if (known is not null && known.State != clause.State) events.DispatchEvent(EventType.ParkGuideChangeState, known, clause);
            parkGuideInfos[id] = clause;
        }
        foreach (var id in parkGuideInfos.Keys.Except(clauses.Keys).ToList())
        {
            events.DispatchEvent(EventType.ParkGuideRemoveClause, parkGuideInfos[id]);
            parkGuideInfos.Remove(id);
        }
        ParkGuideInfoList =
            [.. parkGuideInfos.Values.OrderBy(clause => clause.Type != ParkGuideType.PgtActivity).ThenBy(clause => clause.Sort)];
        RaiseEvent(EventType.ParkGuideClauseUpdate);
    }

    private void ApplyTasks(IDictionary<int, ParkGuideTask> tasks)
    {
        var events = EventDispatcher.Instance;
        var isFirst = parkGuideTasks.Count == 0;
        foreach (var (id, task) in tasks)
        {
            if (parkGuideTasks.TryGetValue(id, out var known))
            {
                if (known.Progress < task.Progress) events.DispatchEvent(EventType.ParkGuideTaskProgra, known, task);
                if (task.Claimed && !known.Claimed) events.DispatchEvent(EventType.ParkGuideTaskAward, task);
            }
            else if (!isFirst)
            {
                events.DispatchEvent(EventType.ParkGuideAddTask, task);
            }
            parkGuideTasks[id] = task;
        }
        foreach (var id in parkGuideTasks.Keys.Except(tasks.Keys).ToList())
        {
            events.DispatchEvent(EventType.ParkGuideRemoveTask, parkGuideTasks[id]);
            parkGuideTasks.Remove(id);
        }
        ParkGuideTaskList = [.. parkGuideTasks.Values.OrderBy(task => task.Claimed).ThenBy(task => task.Sort)];
        RaiseEvent(EventType.ParkGuideTaskUpdate);
        var canClaim = ParkGuideTaskList.Exists(task => !task.Claimed && task.Progress >= task.Complete);
        if (canClaim == ParkGuideCanGetReward) return;
        ParkGuideCanGetReward = canClaim;
        RaiseEvent(EventType.ParkGuideTaskCanGetAward);
    }
}
