using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>The ranking for those who have watched; it goes when the players begin again.</summary>
public sealed class UISubGameEliminateSpectator : UIPopWindow
{
    public UISubGameEliminateSettlePlayerItem _PlayerItem;

    private static DefProto.SCMatchThreeInfoPush? Info =>
        SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.SCMatchThreeInfoData;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        _PlayerItem.ShowRanking(Info);
        EventDispatcher.Instance.AddListener(EventType.OnSCMatchThreeInfoUpdate, OnSCMatchThreeInfoUpdate);
        if (Info?.State == State.SRunning) Close();
    }

    private void OnSCMatchThreeInfoUpdate()
    {
        if (Info is { State: not State.SSettle }) Close();
    }
}
