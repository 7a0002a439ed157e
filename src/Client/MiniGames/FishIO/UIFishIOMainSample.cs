using DefProto;

namespace Gallery;

public sealed class UIFishIOMainSample : Sample
{
    public void Waiting() => Open(_ => { });

    public void Eaten() => Open(screen =>
    {
        screen.SetWatingState(false);
        screen.ShowBossComingEffect(5);
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOKillEvent, -1L, 7L);
        screen.PlayerDeathCountdown!.Play(5);
        screen.GameCountdownEffect!.Play(5);
    });

    public void Watching() => Open(screen =>
    {
        screen.SetWatingState(false);
        screen.SetWatchingState(true);
        screen.SetChangeFollowFishBtnState(true);
        screen.ComingGameOverTipEffect!.Play(5);
        screen.GameCountdownEffect!.Play(5);
    });

    public void Over() => Open(screen =>
    {
        screen.SetWatingState(false);
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOGameOver);
        EventDispatcher.Instance.DispatchEvent(
            EventType.FishIOAgainPush, new SCFishIOAgainPush { SelectedUids = { DataManager.Instance.uid } });
    });

    private static void Open(Action<UIFishIOMain> show)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenLevelWindow(UIDef.SubGameFishIOMainUI, window => show((UIFishIOMain)window!));
    }
}
