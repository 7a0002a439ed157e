using DefProto;

namespace Client;

/// <summary>A window with all grades of ranked mode, their rewards, and the points that the pair still needs for the next grade.</summary>
public sealed class UIRankMatchDanGrading : UIPopWindow<SCGameQualifyingDan>
{
    public Text _currentDanTxt;
    public Text _winTxt;
    public Text _needScoreTxt;
    public UIRankDanGradingStar _uiRankStar;
    public LongList _loopList;
    public SceneObject _noDanGradingObj;

    /// <summary>The colours for each group of grades. A group without its own colours uses the first ones.</summary>
    public DanStyle[] _danStyles = [];

    protected override void OnOpened(SCGameQualifyingDan? arg)
    {
        if (arg is not { } grades) return;
        var known = grades.Dans.Where(dan => TableManager.Instance.GetQualifying_DanRewardsByID(dan.Id) is not null).ToList();
        _loopList.Show(known.Count, (row, index) =>
            row.Get<UIRankDanGradingItem>()!.SetData(
                known[index], GetDanStyle(TableManager.Instance.GetQualifying_DanRewardsByID(known[index].Id)!.DanType)));
        SetSelfDanData(grades);
        _loopList.ScrollTo(Math.Max(known.FindLastIndex(dan => dan.Id == grades.SelfRanks?.Dan), 0));
    }

    public DanStyle GetDanStyle(int gradeGroup) => Array.Find(_danStyles, style => style.DanType == gradeGroup) ?? _danStyles[0];

    private void SetSelfDanData(SCGameQualifyingDan grades)
    {
        var (own, score) = (grades.SelfRanks?.Dan ?? 0, grades.SelfRanks?.Score ?? 0);
        var lobby = FormTeamDataManager.Instance;
        _winTxt.Value = $"胜点：{score}";
        _currentDanTxt.Value = "段位：" + lobby.GetDanStrById(own);
        var next = lobby.GetDanStrById(own + 1);
        _needScoreTxt.Value = next.Length > 0 && grades.Dans.FirstOrDefault(dan => dan.Id == own + 1) is { } dan
            ? $"还差{dan.MinScore - score}胜点可到达{next}"
            : "";
        _noDanGradingObj.IsActive = own == 0;
        _uiRankStar.Object.IsActive = own != 0;
        _uiRankStar.SetStarData(own);
    }
}
