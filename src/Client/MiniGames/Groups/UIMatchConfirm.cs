using DefProto;
using MatchState = DefProto.Match.Types.State;

namespace Client;

/// <summary>Asks the player to confirm a match. Both teams must confirm it before the time runs out.</summary>
public sealed class UIMatchConfirm : UIPopWindow
{
    public Text WaitConfirmText;
    public Text WaitOtherConfirmText;

    /// <summary>Asks the player to confirm. Board2 appears afterwards, while the opponents decide.</summary>
    public SceneObject Board1;
    public SceneObject Board2;

    private long endTime;
    private long lastDiff;

    private long SecondsLeft => (endTime - TimeUtil.GetServerTimeStampToMilliseconds()) / 1000;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        Show(hasConfirmed: MatchGroupController.Instance.IsMatchedReady);
        endTime = arg as long? ?? 0;
        lastDiff = SecondsLeft;
        UpdateText();
        EventDispatcher.Instance.AddListener<SCMatchStatePush>(EventType.MatchStateUpdate, OnMatchStatePush);
    }

    public void OnConfirmClick() => GameService.Instance.MatchReady(MatchGroupController.Instance.CurrentType, _ =>
    {
        if (IsAlive) Show(hasConfirmed: true);
    });

    public void OnCloseClick()
    {
        GameService.Instance.MatchCancel(MatchGroupController.Instance.CurrentType);
        Close();
    }

    public override void OnBtnClose() => OnCloseClick();

    protected override void OnFrame()
    {
        if (endTime < TimeUtil.GetServerTimeStampToMilliseconds() || SecondsLeft >= lastDiff) return;
        lastDiff = SecondsLeft;
        UpdateText();
    }

    private void Show(bool hasConfirmed)
    {
        Board1.IsActive = !hasConfirmed;
        Board2.IsActive = hasConfirmed;
    }

    private void UpdateText()
    {
        WaitConfirmText.Value = $"{lastDiff}秒后没有进入比赛将自动取消";
        WaitOtherConfirmText.Value = $"{lastDiff}秒";
    }

    private void OnMatchStatePush(SCMatchStatePush push)
    {
        if (push is { State: MatchState.Matched, IsReady: true }) Show(hasConfirmed: true);
        if (push.State != MatchState.Cancel) return;
        // IsReady is true if the opponents caused the cancellation, and false if the player's own group did.
        if (push.IsReady) Util.ShowFlyText("对方队伍没有确认");
        Close();
    }
}
