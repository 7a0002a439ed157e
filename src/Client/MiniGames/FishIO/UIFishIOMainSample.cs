/*
 * Opens the match screen in chosen states without starting a match. Open loads the tables, opens
 * the window and then runs the given action on it. The actions call the screen's public members or
 * dispatch the events that it listens to.
 */
using DefProto;

namespace Gallery;

public sealed class UIFishIOMainSample : Sample
{
    public void ShowBeforeMatch() => Open(_ => { });

    public void ShowDeathCountdown() => Open(screen =>
    {
        screen.SetWatingState(false);
        screen.ShowBossComingEffect(5);
        // The screen shows -1 as the boss, and 7 as ??? while no game knows that uid. The suffix L
        // matches the two long parameters of OnKillEvent.
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOKillEvent, -1L, 7L);
        screen.PlayerDeathCountdown!.Play(5);
        screen.GameCountdownEffect!.Play(5);
    });

    public void ShowToSpectator() => Open(screen =>
    {
        screen.SetWatingState(false);
        screen.SetWatchingState(true);
        screen.SetChangeFollowFishBtnState(true);
        screen.ComingGameOverTipEffect!.Play(5);
        screen.GameCountdownEffect!.Play(5);
    });

    public void ShowAfterMatch() => Open(screen =>
    {
        screen.SetWatingState(false);
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOGameOver);
        EventDispatcher.Instance.DispatchEvent(
            EventType.FishIOAgainPush, new SCFishIOAgainPush { SelectedUids = { DataManager.Instance.uid } });
    });

    private static void Open(Action<UIFishIOMain> prepareScreen)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenLevelWindow(UIDef.SubGameFishIOMainUI, window => prepareScreen((UIFishIOMain)window!));
    }
}
