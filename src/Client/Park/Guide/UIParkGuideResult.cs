/*
 * Lists the tasks held by ParkDataManager, one UIGuideResultItem per row. Opening the window sets
 * the row count, and each later ParkGuideTaskUpdate event only refills the visible rows, which
 * read their tasks afresh by index.
 */
namespace Client;

/// <summary>The window with the guide book's tasks and their prizes.</summary>
public sealed class UIParkGuideResult : UISubPopWindow
{
    public LongList m_LoopList;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        m_LoopList.Show(ParkDataManager.Instance.ParkGuideTaskList.Count, OnGetItemByIndex);
        EventDispatcher.Instance.AddListener(EventType.ParkGuideTaskUpdate, ParkGuideTaskUpdate);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "park_guide_result"));
    }

    public void OnClickClose() => Close();

    /// <summary>
    /// An index beyond the end of the list yields null, which SetData accepts as no task.
    /// </summary>
    private static void OnGetItemByIndex(SceneObject row, int index) =>
        row.Get<UIGuideResultItem>()?.SetData(ParkDataManager.Instance.ParkGuideTaskList.ElementAtOrDefault(index));

    private void ParkGuideTaskUpdate() => m_LoopList.RefillVisibleRows();
}
