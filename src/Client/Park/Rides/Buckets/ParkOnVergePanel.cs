/*
 * Lets the player whose turn it is choose one of twelve holes. OnOpened creates the buttons, and
 * UpdatePopUpBucketState applies each state, whether it comes from InitData or from the event. It
 * marks used holes and starts the countdown on the player's own turn. A click through Stab or the
 * end of the countdown in OnFrame leads to SendChosenHole.
 */
using DefProto;

namespace Client;

/// <summary>
/// The window in which players choose a hole in the barrel for their sword. Opponents take turns, but in a team only one player chooses.
/// </summary>
public sealed class ParkOnVergePanel : UIPopWindow
{
    private const int MaxNum = 12;
    private const float CountDownTime = 10;

    public ParkOnVergeNumItem m_PrefabItem;
    public Text m_TimeText;
    public SceneObject m_TaskObj;

    private readonly List<ParkOnVergeNumItem> m_ParkOnVergeNumList = [];
    private PopUpBucketState? m_RecordPopUpBucketState;
    private bool m_IsStartCountDown;
    /// <summary>
    /// The time at which the countdown ends, since CountDownTime is already added.
    /// </summary>
    private double m_RecordStartTime;

    /// <summary>
    /// False before the first state arrives, because null equals no uid.
    /// </summary>
    private bool IsOwnTurn => m_RecordPopUpBucketState?.NextPlayerId == DataManager.Instance.uid;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // The prefab item serves only as a template. Its copies are switched on one by one.
        m_PrefabItem.Object.IsActive = false;
        for (var hole = 0; hole < MaxNum; hole++)
        {
            var item = m_PrefabItem.Object.CopyTo(m_PrefabItem.Object.Parent!).Get<ParkOnVergeNumItem>()!;
            item.SetData(hole, Stab);
            item.Object.IsActive = true;
            m_ParkOnVergeNumList.Add(item);
        }
        EventDispatcher.Instance.AddListener<PopUpBucketState>(EventType.ParkPopUpBucketSelfStateUpdate, UpdatePopUpBucketState);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        m_ParkOnVergeNumList.Clear();
    }

    /// <summary>
    /// Call this after OnOpened, which creates the buttons that it marks.
    /// </summary>
    public void InitData(PopUpBucketState state) => UpdatePopUpBucketState(state);

    protected override void OnFrame()
    {
        if (!m_IsStartCountDown) return;
        var left = m_RecordStartTime - World.Time.Now;
        if (left > 0)
        {
            // Drops the fraction, so 9.7 seconds show as 9 and the last second as 0.
            m_TimeText.Value = ((int)left).ToString();
            return;
        }
        m_TimeText.Value = "";
        // When time is up, a free hole is chosen for the player. With swords in holes 2 and 7, ten
        // of the twelve remain.
        var free = Enumerable.Range(0, MaxNum).Where(hole => !m_RecordPopUpBucketState!.KnifeInHole.Contains(hole)).ToList();
        if (free.Count > 0) SendChosenHole(ParkDataManager.Instance.ParkPopUpBucketNum(free));
    }

    private void UpdatePopUpBucketState(PopUpBucketState state)
    {
        m_RecordPopUpBucketState = state;
        foreach (var hole in state.KnifeInHole)
            if (hole >= 0 && hole < m_ParkOnVergeNumList.Count) m_ParkOnVergeNumList[hole].MarkHoleAsUsed();
        // A game with a result needs no more choices, even if the state still names this player as
        // next.
        m_IsStartCountDown = IsOwnTurn && state.Result is null;
        m_TaskObj.IsActive = m_IsStartCountDown;
        if (m_IsStartCountDown) m_RecordStartTime = World.Time.Now + CountDownTime;
        else m_TimeText.Value = state.Result is null ? "请等待对方玩家的操作" : "";
    }

    private void Stab(int holeIndex)
    {
        // A click counts only on the player's own turn and for a hole without a sword.
        if (IsOwnTurn && m_RecordPopUpBucketState!.KnifeInHole.Contains(holeIndex) == false) SendChosenHole(holeIndex);
    }

    private void SendChosenHole(int holeIndex)
    {
        // Stop the countdown, because it chooses a random hole when it ends.
        m_IsStartCountDown = false;
        GameService.Instance.OnSendCSFAcilityPopUpBucket(m_RecordPopUpBucketState!.Id, holeIndex);
    }
}
