/*
 * Opens the settlement window with a made-up winner for each outcome, after loading the tables.
 */
using Result = DefProto.SCDuelStatePush.Types.Result;

namespace Gallery;

public sealed class UIDuelSettlementSample : Sample
{
    public override double SecondsUntilPicture => 1;

    public void Won()
    {
        // Matches the winner's id below, which is what makes the window show a win.
        DataManager.Instance.uid = 7;
        Open(7);
    }

    public void Lost() => Open(3);

    public void ShowDraw() => Open(0);

    private static void Open(long winnerUid)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenLevelWindow(UIDef.UIDuelSettlement, args: new Result { WinPlayerId = winnerUid });
    }
}
