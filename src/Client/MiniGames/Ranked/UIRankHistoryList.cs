/*
 * Fills the window once from the history reply, with the player's own pair apart from the list.
 * The list's rows read from that same reply as they are shown.
 */
using DefProto;

namespace Client;

/// <summary>A window with the best pairs of the previous ranked season.</summary>
public sealed class UIRankHistoryList : UIPopWindow<SCGameQualifyingHistory>
{
    public LongList _loopList;
    public SceneObject _moveUpBtnObj;
    public UIRankItem _selfUIRankItem;
    public SceneObject _noCpObj;
    public Text _titleTxt;

    protected override void OnOpened(SCGameQualifyingHistory? arg)
    {
        if (arg is not { } history) return;
        // The player's pair may be missing from the reply; the item then shows the player alone
        // with zero points.
        _selfUIRankItem.SetRankItemData(history.SelfRanks);
        _titleTxt.Value = $"第{history.QualifyingId}赛季百强榜";
        _noCpObj.IsActive = history.Ranks.Count == 0;
        _loopList.Show(history.Ranks.Count, (row, index) => row.Get<UIRankItem>()!.SetRankItemData(history.Ranks[index]));
    }

    public void OnClickMoveTop() => _loopList.ScrollTo(0);

    /// <summary>
    /// The button appears only after the list has been scrolled past 10.
    /// </summary>
    protected override void OnFrame() => _moveUpBtnObj.IsActive = _loopList.Count > 0 && _loopList.View.Scrolled > 10;
}
