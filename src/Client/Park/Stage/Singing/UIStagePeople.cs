/*
 * Lists the singers with a tick for each, and draws the list again when StagePlayerChange arrives.
 * The rows write their ticks to m_StageSelectDic, and KickOutPerson sends a request for each
 * ticked uid without changing the list itself.
 */
namespace Client;

/// <summary>A window that lists the others on the stage. The contest host can select singers, and send them off the stage.</summary>
public class UIStagePeople : UIPopWindow
{
    public RowList list;
    public SceneObject nobody;

    /// <summary>
    /// Keyed by uid, so that ticks survive a redraw. A uid that was never ticked is missing here
    /// and counts as false.
    /// </summary>
    private readonly Dictionary<long, bool> m_StageSelectDic = [];

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        UpdatStagePersonInfo();
        EventDispatcher.Instance.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, OnStagePlayerChange);
    }

    public void KickOutPerson()
    {
        foreach (var (uid, isTicked) in m_StageSelectDic)
        {
            if (!isTicked) continue;
            GameService.Instance.KickStage(uid);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_KICK, ("target_uid", uid));
        }
    }

    private void UpdatStagePersonInfo()
    {
        var singers = StagePlayersPanel.Singers;
        nobody.IsActive = singers.Count == 0;
        list.Show(singers, (row, uid) => row.Get<PersonItem>()!.SetPlayerInfo(
            uid, m_StageSelectDic.GetValueOrDefault(uid), isTicked => m_StageSelectDic[uid] = isTicked));
    }

    private void OnStagePlayerChange(List<long> newUids, List<long> oldUids)
    {
        UpdatStagePersonInfo();
        if (newUids.Count == 0) Close();
    }
}
