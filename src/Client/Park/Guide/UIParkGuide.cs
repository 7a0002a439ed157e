using DefProto;
using Process = DefProto.ParkGuide.Types.TaskProcessType;
using Stamp = DefProto.ParkGuide.Types.FacilityRecordType;

namespace Client;

/// <summary>The window of the guide book. It describes the park's attractions, leads players there, and shows their stamps.</summary>
public sealed class UIParkGuide : UIPopWindow<int>
{
    private const float SearchRadius = 11;

    /// <summary>
    /// Degrees by which the camera turns away from a treasure box, because the player's back would otherwise hide the box.
    /// </summary>
    private const float BoxViewAngle = 45;

    public LongList m_LoopList;
    public Image m_GuideInfoImg;
    public Text m_TitileTxt;
    public Text m_InfoTxt;
    public SceneObject m_SilverStampObj;
    public SceneObject m_GoldenStampObj;
    public SceneObject m_EffectObj;
    public UIRect m_PressentBoxRect;
    public SceneObject m_FindPathObj;
    public Text m_SliverStampNumTxt;
    public Text m_GoldenStampNumTxt;
    public SceneObject m_LoadingObj;

    private int m_CurrentSelectGuideId = -1;

    public int CurrentSelectGuideId => m_CurrentSelectGuideId;

    public static void OpenUIParkGuide() => OpenUIParkGuide(0);

    /// <param name="pageId">The ID of the page to open, or 0 for the first page that leads to a place.</param>
    public static void OpenUIParkGuide(int pageId) => UIManager.Instance.OpenPopWindow(UIDef.UIParkGuide, args: pageId);

    protected override void OnOpened(int page)
    {
        var pages = ParkDataManager.Instance.ParkGuideInfoList;
        var first = Math.Max(
            pages.FindIndex(
                clause => page == 0 ? ParkDataManager.Instance.FindPageDestination(clause) is not null : clause.GuideId == page),
            0);
        if (pages.Count > 0) ChangeSelectItem(pages[first].GuideId);
        m_LoopList.Show(pages.Count, OnGetItemByIndex);
        if (page != 0) m_LoopList.ScrollTo(first);
        ParkGuideTaskCanGetAward();
        GuideTaskDataUpdate();
        EventDispatcher.Instance.AddListener(EventType.ParkGuideTaskCanGetAward, ParkGuideTaskCanGetAward);
        EventDispatcher.Instance.AddListener(EventType.ParkGuideClauseUpdate, ParkGuideClauseUpdate);
        EventDispatcher.Instance.AddListener(EventType.ParkGuideTaskUpdate, GuideTaskDataUpdate);
        EventDispatcher.Instance.AddListener<AirdropState.Types.Plane>(EventType.AirDropNewPlane, _ => UpdatePageState());
        ParkDataManager.Instance.UpdatelocalParkGuideMaxId();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "park_guide"));
    }

    public void ChangeSelectItem(int id)
    {
        if (id == m_CurrentSelectGuideId) return;
        m_CurrentSelectGuideId = id;
        if (ParkDataManager.Instance.GetParkGuideClauseData(id) is not { } clause) return;
        m_InfoTxt.Value = clause.Describe;
        m_TitileTxt.Value = clause.Title;
        UpdatePageState();
        ShowPicture(clause);
    }

    public void OnClickFindPath()
    {
        if (ParkDataManager.Instance.GetParkGuideClauseData(m_CurrentSelectGuideId) is { } clause)
        {
            // Remove the arrow for new players, because it points to another place.
            GameManager.Instance.RemoveGuideArrow();
            if (ParkDataManager.Instance.FindPageDestination(clause) is { } place)
                ParkDataManager.Instance.StandUp(
                    () => GameManager.Instance.selfPlayer?.LeadTo(place, FaceDestination, FindNearestAttraction(place)?.Way));
            else
                // Tell the player that the treasure box is gone. Other destinations can't disappear.
                Util.ShowFlyText("这个宝箱来不及拿啦，等下一架飞机吧～", 2);
            Close();
        }
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "park_guide_go"), ("param1", m_CurrentSelectGuideId));
    }

    public void OnClickPresentBox() => UIManager.Instance.ShowSubPopWindow(UIDef.UIParkGuideResult);

    public void OnClickClose() => Close();

    /// <summary>Turns the player and the camera to the ride or treasure box to which the guide book has led them.</summary>
    private static void FaceDestination()
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        var (sight, box) = FindNearestAttraction(self.Transform.Position) ?? (self.Transform.Forward, null);
        self.TurnToDirection(sight);
        CameraController.Instance?.TurnSlowly(Vector3.Transform(sight, Angle.YawToRotation(box is null ? 0 : BoxViewAngle)), pitch: 10);
        box?.WatchFall(FaceDestination);
    }

    /// <summary>
    /// Returns the direction to the nearest attraction, or null if nothing is near. If the attraction is a treasure box, also returns the
    /// box.
    /// </summary>
    private static (Vector3 Way, JewelBox? Box)? FindNearestAttraction(Vector3 position)
    {
        if (World.Current.Find("world/env/RomanticPark/Facilities") is not { } rides) return null;
        var entrances = rides.GetAllBelow<Collider>()
            .Where(collider => collider.IsTrigger && collider.Object.GetAbove<ParkChairControl>() is null)
            .Select(collider => (collider.Transform.Position, Box: (JewelBox?)null));
        var marks = World.Current.FindAll<IHasInteractiveTip>()
            .Where(marked => marked is not ParkChairControl)
            .SelectMany(marked => marked.Tips.Select(tip => (tip.Thing.Transform.Position, Box: marked as JewelBox)));
        return entrances.Concat(marks)
            .Select(mark => (Way: (mark.Position - position) with { Y = 0 }, mark.Box))
            .Where(sight => sight.Way.Length() is > 0.5f and < SearchRadius)
            .OrderBy(sight => sight.Way.Length())
            .Cast<(Vector3, JewelBox?)?>()
            .FirstOrDefault();
    }

    private void OnGetItemByIndex(SceneObject row, int index)
    {
        if (row.Get<UIParkGuideItem>() is not { } item
            || ParkDataManager.Instance.ParkGuideInfoList.ElementAtOrDefault(index) is not { } clause)
            return;
        // If the guide book was opened before its pages arrived from the server, select the first page now.
        if (m_CurrentSelectGuideId < 0) ChangeSelectItem(clause.GuideId);
        item.SetData(clause);
    }

    /// <summary>Updates the stamps and the button that leads to the place, because both can change while the page is open.</summary>
    private void UpdatePageState()
    {
        if (ParkDataManager.Instance.GetParkGuideClauseData(m_CurrentSelectGuideId) is not { } clause) return;
        m_SilverStampObj.IsActive = clause.State is Stamp.FrtOpen or Stamp.FrtPlayed;
        m_GoldenStampObj.IsActive = clause.State == Stamp.FrtPlayed;
        m_FindPathObj.IsActive = ParkDataManager.Instance.FindPageDestination(clause) is not null;
    }

    private void ParkGuideClauseUpdate()
    {
        m_LoopList.Show(ParkDataManager.Instance.ParkGuideInfoList.Count, OnGetItemByIndex);
        UpdatePageState();
    }

    private void GuideTaskDataUpdate()
    {
        var tasks = ParkDataManager.Instance.ParkGuideTaskList;
        if (tasks.Count == 0) return;
        m_SliverStampNumTxt.Value = Count(Process.TptSilverStamp);
        m_GoldenStampNumTxt.Value = Count(Process.TptGoldenStamp);

        string Count(Process kind)
        {
            var longest = tasks.Where(task => task.ProcessType == kind).MaxBy(task => task.Complete);
            return $"{longest?.Progress ?? 0}/{longest?.Complete ?? 0}";
        }
    }

    /// <summary>The gift box bounces while there is a prize to claim.</summary>
    private void ParkGuideTaskCanGetAward()
    {
        var canGet = ParkDataManager.Instance.ParkGuideCanGetReward;
        m_EffectObj.IsActive = canGet;
        if (m_PressentBoxRect.Get<Animator>() is { } hopping) hopping.Enabled = canGet;
        if (!canGet) m_PressentBoxRect.Transform.LocalScale = Vector3.One;
    }

    private void ShowPicture(ParkGuideClause clause)
    {
        m_LoadingObj.IsActive = true;
        ParkDataManager.Instance.GetLocalGuideClauseSprite(clause.RemoteRes, (kept, url) =>
        {
            if (!IsWanted(url)) return;
            if (kept is not null) Show(kept);
            else AsyncTaskManager.Instance.LoadWebImage(url, fetched =>
            {
                // By the time the picture is downloaded, the player may have opened another page.
                if (IsWanted(url) && (fetched ?? ResourceManager.Instance.LoadSprite(clause.LocalRes)) is { } picture) Show(picture);
            });
        }, true);

        bool IsWanted(string url) => IsAlive && m_CurrentSelectGuideId == clause.GuideId && url == clause.RemoteRes;
    }

    private void Show(Sprite picture)
    {
        m_GuideInfoImg.Sprite = picture;
        m_LoadingObj.IsActive = false;
    }
}
