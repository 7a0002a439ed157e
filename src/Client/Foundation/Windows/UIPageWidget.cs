/*
 * Counts pages from 0: SetCount sets the limits, and NextPage and LastPage move one step and call
 * ShowCurPage, which subclasses override to display the page.
 */
namespace Client;

/// <summary>Shows a long list page by page.</summary>
public class UIPageWidget : Component
{
    [NotASetting]
    public int curPage;

    public int Capacity;

    [NotASetting]
    public int maxPage;

    [NotASetting]
    public int minPage;

    [NotASetting]
    public int AllCount;

    public virtual void Init() { }

    public virtual void SetCount(int itemsPerPage, int itemCount)
    {
        minPage = 0;
        AllCount = itemCount;
        Capacity = itemsPerPage;
        // Rounds down to the last page's index: 21 items at 10 per page give 20 / 10 = 2.
        maxPage = itemsPerPage == 0 ? 0 : (itemCount - 1) / itemsPerPage;
    }

    public virtual void NextPage()
    {
        if (curPage == maxPage) return;
        curPage++;
        ShowCurPage();
    }

    /// <summary>
    /// Goes back one page, not to the final one.
    /// </summary>
    public virtual void LastPage()
    {
        if (curPage == minPage) return;
        curPage--;
        ShowCurPage();
    }

    public virtual void ShowCurPage() { }

    protected override void OnCreate() => Init();
}
