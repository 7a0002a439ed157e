/*
 * Fills a list row from a guide page and keeps its highlight in step with the page that the window
 * shows. UIParkGuide calls SetData for each row it fills, and the row reads the current selection
 * back from the window. A click changes the window's page first and then dispatches
 * ParkGuideClauseSelect; the rows listen to it, so the old row loses its highlight as the new one
 * gains it.
 */
using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>A row in the guide book's list of pages.</summary>
public sealed class UIParkGuideItem : Component
{
    private static readonly Color m_Color = new(174 / 255f, 224 / 255f, 248 / 255f);
    private static readonly Color m_NormalColor = new(1, 240 / 255f, 218 / 255f);

    public Text m_NameTxt;
    public SceneObject m_CompletedObj;
    public SceneObject m_TimeLimitObj;
    public UIParkGuide m_UIParkGuide;
    public Image m_ButtonImg;
    public SceneObject m_SelectObj;

    private ParkGuideClause? m_ParkGuideClauseData;

    public void SetData(ParkGuideClause? clause)
    {
        m_CompletedObj.IsActive = m_TimeLimitObj.IsActive = false;
        m_ParkGuideClauseData = clause;
        if (clause is null) return;
        SetSelectState(m_UIParkGuide.CurrentSelectGuideId);
        m_NameTxt.Value = clause.Title;
        var isLimited = clause.ActivityEnd != 0;
        // A played page shows the completed mark instead of the time limit mark, but a limited
        // page keeps its button colour either way.
        if (clause.State == ParkGuide.Types.FacilityRecordType.FrtPlayed) m_CompletedObj.IsActive = true;
        else m_TimeLimitObj.IsActive = isLimited;
        m_ButtonImg.Color = isLimited ? m_Color : m_NormalColor;
    }

    /// <summary>
    /// Without a page the left side is null, which equals no ID, so the highlight goes off.
    /// </summary>
    public void SetSelectState(int selectedPageId) => m_SelectObj.IsActive = m_ParkGuideClauseData?.GuideId == selectedPageId;

    public void OnClickSelect()
    {
        if (m_ParkGuideClauseData is not { } clause) return;
        m_UIParkGuide.ChangeSelectItem(clause.GuideId);
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideClauseSelect, clause.GuideId);
    }

    protected override void OnStart() => EventDispatcher.Instance.AddListener<int>(EventType.ParkGuideClauseSelect, SetSelectState);
}
