/*
 * Shows records through six reusable rows, which are copied from a template once and refilled for
 * each page. ShowPageData stores the records and sets the page count before ShowCurPage draws,
 * since drawing depends on both.
 */
using Record = DefProto.Qualifying.Types.Record;

namespace Client;

/// <summary>A list of ranked matches, six to a page.</summary>
public sealed class UIRankGPPageWidget : UIPageWidget
{
    private const int GPCapacity = 6;

    public Button btn_NextPage;
    public Button btn_LastPage;
    public Text txt_PageInfo;
    public SceneObject gpItem;

    private readonly List<UIRankGamePlayItem> GPLs = [];
    private IReadOnlyList<Record> Records = [];

    public override void Init()
    {
        base.Init();
        // The template itself is never filled, so it stays hidden; only its copies show records.
        gpItem.IsActive = false;
    }

    public void ShowPageData(IReadOnlyList<Record> records)
    {
        Records = records;
        SetCount(GPCapacity, records.Count);
        while (GPLs.Count < GPCapacity) GPLs.Add(gpItem.CopyTo(gpItem.Parent).Get<UIRankGamePlayItem>()!);
        ShowCurPage();
    }

    public override void ShowCurPage()
    {
        for (var i = 0; i < GPLs.Count; i++)
        {
            // Pages count from 0. With 8 records, page 1 starts at index 6, fills two rows and
            // hides the other four.
            var index = curPage * GPCapacity + i;
            GPLs[i].Object.IsActive = index < Records.Count;
            if (index < Records.Count) GPLs[i].ShowInfo(Records[index].GameTypeId, Records[index].Result, Records[index].ScoreChanged);
        }
        btn_LastPage.IsInteractable = curPage > minPage;
        btn_NextPage.IsInteractable = curPage < maxPage;
        txt_PageInfo.Value = $"{curPage + 1}/{maxPage + 1}";
    }
}
