/*
 * Builds guide data from the local tables, so that the guide windows can be shown without a server
 * reply. ShowPages fills an Info message with pages and tasks, hands it to ParkDataManager and
 * opens the book. The other two methods call it first, because their windows read the same data.
 */
using DefProto;

namespace Gallery;

public sealed class UIParkGuideSample : Sample
{
    public void ShowPages()
    {
        TableManager.Instance.LoadTables();
        var info = new ParkGuide.Types.Info();
        foreach (var row in TableManager.Instance.GetParkGuideList() ?? [])
        {
            // The state cycles with the ID to show different stamps: ID 1 gives 2, ID 2 gives 0
            // and ID 3 gives 1. ActivityEnd only has to be nonzero to mark a page as limited.
            info.Clauses.Add(row.ID, new ParkGuideClause
            {
                GuideId = row.ID,
                Type = (ParkGuideType)row.Type,
                Title = row.Title,
                Describe = row.Describe,
                Sort = row.Sort,
                ActivityEnd = row.ActivityEnd is null ? 0 : 1,
                LocalRes = row.LocalRes![0],
                AutoPos = new DefProto.Vector3(),
                State = (ParkGuide.Types.FacilityRecordType)((row.ID + 1) % 3),
            });
        }
        foreach (var row in TableManager.Instance.GetParkGuideTaskList() ?? [])
        {
            // With a progress of 4, tasks that need 4 or fewer count as complete, and the others
            // stay in progress. Task 1 appears as already claimed.
            info.Tasks.Add(row.ID, new ParkGuideTask
            {
                TaskId = row.ID,
                ProcessType = (ParkGuide.Types.TaskProcessType)row.Type,
                Describe = row.Describe,
                Sort = row.Sort,
                Progress = 4,
                Complete = row.CompleteNum,
                IconRes = row.IconRes,
                RewardSkinList = { row.RewardSkin },
                Claimed = row.ID == 1,
            });
        }
        // The data must be in place before the book opens, because the window picks its first page
        // on opening.
        ParkDataManager.Instance.PrepareParkGuide();
        ParkDataManager.Instance.UpdateParkGuideData(info);
        UIParkGuide.OpenUIParkGuide();
    }

    public void ShowTasks()
    {
        ShowPages();
        UIManager.Instance.ShowSubPopWindow(UIDef.UIParkGuideResult);
    }

    public void ShowPrizes()
    {
        ShowPages();
        // isPreview keeps its default of false, as when a player claims a prize.
        UIManager.Instance.ShowSubPopWindow(UIDef.UIParkGuidePrizes, args: new GuidePrizesChooseController.ArgsObject { taskId = 2 });
    }
}
