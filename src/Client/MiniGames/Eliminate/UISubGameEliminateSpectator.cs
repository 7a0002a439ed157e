/*
 * Shows spectators the final ranking and closes itself when the game leaves the settlement state.
 * OnOpened copies the ranking into rows once; later updates of the state are used just to decide
 * whether to close.
 */
using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>Shows spectators the ranking after a match-three game, until the players start another one.</summary>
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
        // The next game may already be running when the window opens, so don't wait for another
        // update to find out.
        if (Info?.State == State.SRunning) Close();
    }

    private void OnSCMatchThreeInfoUpdate()
    {
        // The pattern doesn't match null, so the window stays open if there is no game state.
        if (Info is { State: not State.SSettle }) Close();
    }
}
