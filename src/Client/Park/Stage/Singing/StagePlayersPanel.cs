namespace Client;

/// <summary>A window with everybody on the stage but the player, one of whom is chosen.</summary>
public abstract class StagePlayersPanel : UIPopWindow
{
    private protected const float HintTime = 0.5f;

    public RowList list;
    public SceneObject nobody;

    /// <summary>Who is chosen; 0 while nobody is there.</summary>
    private protected long m_RecordPlayerId { get; private set; }

    private protected static StageSingActivity Contest => StageActivityManager.Instance.CurrentStageActivity;

    /// <summary>Those on the stage, without the player.</summary>
    internal static List<long> Singers => DataManager.Instance.stagePlayers.FindAll(uid => uid != DataManager.Instance.uid);

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        SetTroopPlayerInfo();
        EventDispatcher.Instance.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, OnStagePlayerChange);
    }

    /// <summary>Whether somebody is chosen; if not, the player reads why nothing happens.</summary>
    private protected bool HasChosen()
    {
        if (GameManager.Instance.GetPlayer(m_RecordPlayerId) is not null) return true;
        Util.ShowFlyText(m_RecordPlayerId == 0 ? "舞台上还没有人" : "TA已经离开了");
        return false;
    }

    private protected string ChosenName => GameManager.Instance.GetPlayer(m_RecordPlayerId)?.playerData.nick_name ?? "";

    /// <summary>Honours the chosen singer: with a gift that everybody sees, and with words that fly over the stage.</summary>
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
        // Nobody is chosen in the place of who has gone.
        if (m_RecordPlayerId == 0) m_RecordPlayerId = singers.FirstOrDefault();
        list.Show(singers, (row, uid) => row.Get<PersonItem>()!.SetPlayerInfo(uid, uid == m_RecordPlayerId, isOn =>
        {
            if (isOn) m_RecordPlayerId = uid;
        }));
    }

    private void OnStagePlayerChange(List<long> newUids, List<long> oldUids) => SetTroopPlayerInfo();
}
