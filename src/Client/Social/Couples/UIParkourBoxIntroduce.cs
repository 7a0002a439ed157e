/*
 * Shows one of two layouts under a common title. IsShowClientB selects the layout with several
 * sections, and otherwise a single section is shown. The caller supplies data for both, but only
 * the visible layout is filled.
 */
namespace Client;

/// <summary>Explains how couples earn lucky bags, and what is in them.</summary>
public sealed class UIParkourBoxIntroduce : UIPopWindow<UIParkourBoxIntroduce.ParkourBoxIntroduceData>
{
    public Text m_TitleTxt;
    public UIParkourBoxIntroduceC m_UIParkourBoxIntroduceC;
    public UIParkourBoxIntroduceB m_UIParkourBoxIntroduceB;

    protected override void OnOpened(ParkourBoxIntroduceData? arg)
    {
        // Without data the title and both layouts stay as the prefab has them.
        if (arg is not { } data) return;
        m_TitleTxt.Value = data.TitileInfo;
        // The two flags are opposites, so exactly one layout is switched on.
        m_UIParkourBoxIntroduceB.Object.IsActive = data.IsShowClientB;
        m_UIParkourBoxIntroduceC.Object.IsActive = !data.IsShowClientB;
        if (data.IsShowClientB) m_UIParkourBoxIntroduceB.SetData(data.IntroduceBData);
        else m_UIParkourBoxIntroduceC.SetData(data.IntroduceCData);
    }

    public sealed record ParkourBoxIntroduceData(
        string TitileInfo, bool IsShowClientB, UIParkourBoxIntroduceB.IntroduceBData IntroduceBData,
        UIParkourBoxIntroduceC.IntroduceCData IntroduceCData);
}
