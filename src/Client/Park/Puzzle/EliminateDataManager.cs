using DefProto;
using EAction = DefProto.EliminateDef.Types.EAction;
using EStartType = DefProto.EliminateDef.Types.EStartType;
using EState = DefProto.EliminateDef.Types.EState;

namespace Client;

/// <summary>The matching puzzle that two play: what the server told last, and what the player carries.</summary>
public sealed partial class EliminateDataManager : Singleton<EliminateDataManager>, IOnClear, IStartsWithWorld
{
    private const string NoPuzzle = "OBE-630";
    private const string NoRoom = "OBE-632";
    private const string HasLeft = "对方离开了";

    /// <summary>What the player could pick up now.</summary>
    private EliminateItem? m_RecordEliminateItem;
    private UIPopWindow? m_UIPopWindow;
    private UIMsgSecondaryConfirm? m_SecondaryConfirm;
    private double swingStart;

    public SCEliminateInfoPush? CurrentEliminateInfoPush { get; private set; }

    /// <summary>The state before the last one, as long as that is being shown; none at the begin of a level.</summary>
    public SCEliminateInfoPush? RecordLastInfo { get; set; }

    /// <summary>What the player carries.</summary>
    public EliminateItem? SelectEliminageItem { get; set; }

    public string EliminateVoiceChanel { get; set; } = "";

    public long OtherPlayerUid { get; set; }

    public long InviterPlayerUid { get; set; }

    /// <summary>For how many seconds the player's arms have swung to throw: they don't wait for the server.</summary>
    public float SwingAge => World.Current.Time.Since(swingStart);

    /// <summary>The player may walk about in the hall.</summary>
    public bool CanMove { get; set; }

    /// <summary>Back to the park, from wherever the puzzle has led.</summary>
    public static void GoToPark() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);

    public void Init() => m_RecordEliminateItem = null;

    public void OnClear() { }

    public void SetEliminateInfo(SCEliminateInfoPush push)
    {
        CloseChoice();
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
        // Whoever has called it off has closed their window by themselves.
        if (m_UIPopWindow is { IsAlive: true, m_IsClose: false } || m_SecondaryConfirm is { IsAlive: true, m_IsClose: false })
            Util.ShowFlyText(HasLeft, 3);
        CloseChoice();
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
        // What the two have just won is told with it.
        var title = CurrentEliminateInfoPush?.State == EState.Ssuccess ? "挑战成功！" : "";
        // Nobody is asked any more how to go on.
        CurrentEliminateInfoPush = null;
        UIManager.Instance.ShowSecondaryConfirm(
            title, "对方玩家离开了房间", [new() { BtnTxtInfo = "确定", OnBtnClickAction = GoToPark }], UIMsgSecondaryConfirm.ShowBtnEnum.Blue,
            GoToPark);
    }

    /// <summary>Who has invited the other chooses where to begin; the other one waits.</summary>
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

        // The other one may have called it off in the same moment.
        void Start(EStartType type) => GameService.Instance.OnCSEliminateStart(type, push.GameId, err: (code, _) =>
        {
            if (type != EStartType.Stcancel && code == NoPuzzle) Util.ShowFlyText(HasLeft, 3);
        });
    }

    public void SetDownItem(EliminateItem? item) => m_RecordEliminateItem = item;

    public bool IsPickUpItem() => SelectEliminageItem.IsAlive();

    /// <param name="successAction">Runs when the server has agreed.</param>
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
        swingStart = World.Current.Time.Now;
        GameService.Instance.OnCSEliminateThrow(() =>
        {
            SelectEliminageItem = null;
            GameManager.Instance.mainUI?.canvasInput.SetInputBtnState(true, false, true, false);
        }, (code, _) =>
        {
            if (code == NoRoom) Util.ShowFlyText("上面摆满了，等消掉几个再扔", 2);
        });
    }

    /// <summary>The choice has been made, here or by the other one.</summary>
    private void CloseChoice()
    {
        if (m_UIPopWindow.IsAlive()) m_UIPopWindow.Close();
        if (m_SecondaryConfirm.IsAlive()) m_SecondaryConfirm.CloseAction();
        (m_UIPopWindow, m_SecondaryConfirm) = (null, null);
    }
}
