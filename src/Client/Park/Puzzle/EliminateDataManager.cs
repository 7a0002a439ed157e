using DefProto;
using EAction = DefProto.EliminateDef.Types.EAction;
using EStartType = DefProto.EliminateDef.Types.EStartType;
using EState = DefProto.EliminateDef.Types.EState;

namespace Client;

/// <summary>The state of the matching puzzle that two players solve together, as last sent by the server.</summary>
public sealed partial class EliminateDataManager : Singleton<EliminateDataManager>, IOnClear, IStartsWithWorld
{
    private const string NoPuzzle = "OBE-630";
    private const string NoRoom = "OBE-632";
    private const string HasLeft = "对方离开了";

    /// <summary>The item that the player can pick up now, or null if there is none.</summary>
    private EliminateItem? m_RecordEliminateItem;
    private UIPopWindow? m_UIPopWindow;
    private UIMsgSecondaryConfirm? m_SecondaryConfirm;
    private double throwStartTime;

    public SCEliminateInfoPush? CurrentEliminateInfoPush { get; private set; }

    /// <summary>The previous state of the puzzle, to which a new one is compared. It is null at the beginning of a level.</summary>
    public SCEliminateInfoPush? RecordLastInfo { get; set; }

    /// <summary>The item that the player is carrying, or null.</summary>
    public EliminateItem? SelectEliminageItem { get; set; }

    public string EliminateVoiceChanel { get; set; } = "";

    public long OtherPlayerUid { get; set; }

    public long InviterPlayerUid { get; set; }

    /// <summary>Seconds since the player began to throw an item. The animation starts before the server answers.</summary>
    public float TimeSinceThrowStart => World.Current.Time.GetSecondsSince(throwStartTime);

    /// <summary>Whether the player can walk around during the puzzle.</summary>
    public bool CanMove { get; set; }

    public static void GoToPark() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);

    public void Init() => m_RecordEliminateItem = null;

    public void OnClear() { }

    public void SetEliminateInfo(SCEliminateInfoPush push)
    {
        CloseLevelQuestion();
        CurrentEliminateInfoPush = push;
        EliminateVoiceChanel = push.ChannelUid;
        foreach (var uid in push.Mates.Keys)
            if (uid != DataManager.Instance.uid) OtherPlayerUid = uid;
        GameManager.Instance.mainUI?.SetLevelTxt($"关卡{push.Level}");
        EventDispatcher.Instance.DispatchEvent(EventType.EliminateInfoUpdate, push);
        RecordLastInfo = push;
    }

    public void SetEliminateScenePush(SCEliminateScenePush push)
    {
        if (!push.Cancel)
        {
            GameManager.Instance.SwitchScene(SceneMan.ServiceSceneTypeToSceneType(push.SceneType), push.SceneId, null);
            return;
        }
        // Show the message only if a window is still open. The player who cancelled the puzzle has already closed theirs.
        if (m_UIPopWindow is { IsAlive: true, m_IsClose: false } || m_SecondaryConfirm is { IsAlive: true, m_IsClose: false })
            Util.ShowFlyText(HasLeft, 3);
        CloseLevelQuestion();
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.EliminateScene) GoToPark();
    }

    public void SetEliminateActionPush(SCEliminateActionPush push)
    {
        if (push.Action != EAction.Aexit)
        {
            EventDispatcher.Instance.DispatchEvent(EventType.EliminateActionUpdate, push);
            return;
        }
        if (push.PlayerId == DataManager.Instance.uid) return;
        // If the players have just completed the level, say so in the same window.
        var title = CurrentEliminateInfoPush?.State == EState.Ssuccess ? "挑战成功！" : "";
        // Without this, the question about the next level could still open.
        CurrentEliminateInfoPush = null;
        UIManager.Instance.ShowSecondaryConfirm(
            title, "对方玩家离开了房间", [new() { BtnTxtInfo = "确定", OnBtnClickAction = GoToPark }], UIMsgSecondaryConfirm.ShowBtnEnum.Blue,
            GoToPark);
    }

    /// <summary>Asks the inviter at which level the puzzle should start. The invitee waits for the answer.</summary>
    public void SetEliminateLevelPush(SCEliminateLevelPush push)
    {
        var self = DataManager.Instance.uid;
        var (own, other) = (push.MateLevel.GetValueOrDefault(self), 0);
        foreach (var (uid, level) in push.MateLevel)
            if (uid != self) (OtherPlayerUid, other) = (uid, level);
        InviterPlayerUid = push.InviterUid;
        var text = $"您当前的游戏进度为LV{own}，您的队友游戏进度为LV{other},如果选择继续挑战将会从LV{Math.Min(own, other)}开始游戏。";
        if (push.InviterUid == self)
        {
            m_SecondaryConfirm = UIManager.Instance.ShowSecondaryConfirm(
                "", text,
                [
                    new() { BtnTxtInfo = "从头开始", OnBtnClickAction = () => Start(EStartType.Stbegin) },
                    new() { BtnTxtInfo = "继续挑战", OnBtnClickAction = () => Start(EStartType.Stcontinue) },
                ],
                UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, () => Start(EStartType.Stcancel));
        }
        else
        {
            WaitingSelectLevel.ShowBox(text, "", "等待对方进行选择", true, () => Start(EStartType.Stcancel), window => m_UIPopWindow = window);
        }
        EliminateVoiceChanel = push.ChannelUid;
        EventDispatcher.Instance.DispatchEvent(EventType.EliminateLevelUpdate, push);

        // The other player may have cancelled the puzzle at the same moment. The request then fails.
        void Start(EStartType type) => GameService.Instance.OnCSEliminateStart(type, push.GameId, err: (code, _) =>
        {
            if (type != EStartType.Stcancel && code == NoPuzzle) Util.ShowFlyText(HasLeft, 3);
        });
    }

    public void SetDownItem(EliminateItem? itemInReach) => m_RecordEliminateItem = itemInReach;

    public bool IsPickUpItem() => SelectEliminageItem.IsAlive();

    /// <param name="successAction">Runs when the server confirms that the player has the item.</param>
    public void PickUp(Action? successAction)
    {
        if (!m_RecordEliminateItem.IsAlive() || IsPickUpItem()) return;
        var goods = m_RecordEliminateItem.GoodsData;
        GameService.Instance.OnCSEliminatePickup(goods.Uid, goods.Id, uid =>
        {
            EventDispatcher.Instance.DispatchEvent(EventType.EliminatePickUpCompleted, uid);
            GameManager.Instance.mainUI?.canvasInput.SetInputBtnState(false, false, false, true);
            successAction?.Invoke();
        });
    }

    public void Throw()
    {
        if (!IsPickUpItem()) return;
        throwStartTime = World.Current.Time.Now;
        GameService.Instance.OnCSEliminateThrow(() =>
        {
            SelectEliminageItem = null;
            GameManager.Instance.mainUI?.canvasInput.SetInputBtnState(true, false, true, false);
        }, (code, _) =>
        {
            if (code == NoRoom) Util.ShowFlyText("上面摆满了，等消掉几个再扔", 2);
        });
    }

    /// <summary>Closes the question about the level, because one of the two players has answered it.</summary>
    private void CloseLevelQuestion()
    {
        if (m_UIPopWindow.IsAlive()) m_UIPopWindow.Close();
        if (m_SecondaryConfirm.IsAlive()) m_SecondaryConfirm.CloseAction();
        (m_UIPopWindow, m_SecondaryConfirm) = (null, null);
    }
}
