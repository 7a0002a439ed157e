namespace Client;

/// <summary>A window where the contest host selects someone on the stage.</summary>
public abstract class StagePlayersPanel : UIPopWindow
{
    private protected const float HintTime = 0.5f;

    public RowList list;
    public SceneObject nobody;

    /// <summary>The uid of the selected singer, or 0 if there was no one on the stage.</summary>
    private protected long SelectedUid { get; private set; }

    private protected static StageSingActivity Contest => StageActivityManager.Instance.CurrentStageActivity;

    /// <summary>The uids of everyone on the stage except the local player.</summary>
    internal static List<long> Singers => DataManager.Instance.stagePlayers.FindAll(uid => uid != DataManager.Instance.uid);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ShowSingers();
        EventDispatcher.Instance.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, OnStagePlayerChange);
    }

    /// <summary>Returns whether a singer is selected and still there. If not, tells the player.</summary>
    private protected bool HasSelectedSinger()
    {
        if (GameManager.Instance.GetPlayer(SelectedUid) is not null) return true;
        Util.ShowFlyText(SelectedUid == 0 ? "舞台上还没有人" : "TA已经离开了");
        return false;
    }

    private protected string SelectedName => GameManager.Instance.GetPlayer(SelectedUid)?.playerData.nick_name ?? "";

    /// <summary>Honours the selected singer with a gift and a message that everyone can see.</summary>
    private protected void HonourSinger(int giftId, string message)
    {
        GameService.Instance.SendCSSceneChat(message, DefProto.CSSceneChat.Types.Type.Normal);
        GameService.Instance.SendPlayerGift(SelectedUid, giftId, 1);
        Close();
    }

    private void ShowSingers()
    {
        var singers = Singers;
        nobody.IsActive = singers.Count == 0;
        // Select the first singer only at the beginning, not when the selected singer leaves.
        if (SelectedUid == 0) SelectedUid = singers.FirstOrDefault();
        list.Show(singers, (row, uid) => row.Get<PersonItem>()!.SetPlayerInfo(uid, uid == SelectedUid, isOn =>
        {
            if (isOn) SelectedUid = uid;
        }));
    }

    private void OnStagePlayerChange(List<long> newUids, List<long> oldUids) => ShowSingers();
}
