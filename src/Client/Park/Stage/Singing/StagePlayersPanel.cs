namespace Client;

/// <summary>A window where the contest host selects someone on the stage.</summary>
public abstract class StagePlayersPanel : UIPopWindow
{
    private protected const float HintTime = 0.5f;

    public RowList list;
    public SceneObject nobody;

    /// <summary>The uid of the selected singer, or 0 if there was no one on the stage.</summary>
    private protected long m_RecordPlayerId { get; private set; }

    private protected static StageSingActivity Contest => StageActivityManager.Instance.CurrentStageActivity;

    /// <summary>The uids of everyone on the stage except the local player.</summary>
    internal static List<long> Singers => DataManager.Instance.stagePlayers.FindAll(uid => uid != DataManager.Instance.uid);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        SetTroopPlayerInfo();
        EventDispatcher.Instance.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, OnStagePlayerChange);
    }

    /// <summary>Returns whether a singer is selected and still there. If not, tells the player.</summary>
    private protected bool HasChosen()
    {
        if (GameManager.Instance.GetPlayer(m_RecordPlayerId) is not null) return true;
        Util.ShowFlyText(m_RecordPlayerId == 0 ? "舞台上还没有人" : "TA已经离开了");
        return false;
    }

    private protected string ChosenName => GameManager.Instance.GetPlayer(m_RecordPlayerId)?.playerData.nick_name ?? "";

    /// <summary>Honours the selected singer with a gift and a message that everyone can see.</summary>
    private protected void Celebrate(int gift, string words)
    {
        GameService.Instance.SendCSSceneChat(words, DefProto.CSSceneChat.Types.Type.Normal);
        GameService.Instance.SendPlayerGift(m_RecordPlayerId, gift, 1);
        Close();
    }

    private void SetTroopPlayerInfo()
    {
        var singers = Singers;
        nobody.IsActive = singers.Count == 0;
        // Select the first singer only at the beginning. If the selected singer leaves, no one else is selected instead.
        if (m_RecordPlayerId == 0) m_RecordPlayerId = singers.FirstOrDefault();
        list.Show(singers, (row, uid) => row.Get<PersonItem>()!.SetPlayerInfo(uid, uid == m_RecordPlayerId, isOn =>
        {
            if (isOn) m_RecordPlayerId = uid;
        }));
    }

    private void OnStagePlayerChange(List<long> newUids, List<long> oldUids) => SetTroopPlayerInfo();
}
