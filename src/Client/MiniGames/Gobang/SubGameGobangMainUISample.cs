/*
 * Shows the gobang display before, during and after a round by starting the game and dispatching a
 * hand-made info push to it.
 */
using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;
using Result = DefProto.Gobang.Types.Player.Types.Result;

namespace Gallery;

public sealed class SubGameGobangMainUISample : Sample
{
    public void ShowInPortrait()
    {
        World.Current.Surface.Resize(720, 1280);
        ShowDuringRound();
    }

    public void ShowBeforeRound()
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        SubGameManager.Instance.StartGame(SubGameType.Gobang, []);
    }

    public void ShowDuringRound() => Show(Phase.Running);

    /// <summary>
    /// The result goes to the player with uid 1, so the opponent is shown as the winner.
    /// </summary>
    public void ShowAfterRound() => Show(Phase.Settle, Result.Rwin);

    private void Show(Phase phase, Result result = Result.Rplaying)
    {
        // Start the game first, because the display draws only what the current game holds.
        ShowBeforeRound();
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        // The turn began 12 of its 30 seconds ago, so the opponent's timer starts at 1 - 12/30 =
        // 0.6.
        var info = new SCGobangInfoPush { Phase = phase, CurrentTurnUid = 1, TurnBeginTime = now - 12_000, TurnCountdown = 30_000 };
        info.Players.Add(0, new() { Nickname = "小满", PhotoUrl = "avatar:300001", Color = Color.Cblack });
        info.Players.Add(1, new() { Uid = 1, Nickname = "大熊", PhotoUrl = "avatar:300004", Color = Color.Cwhite, Result = result });
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangInfoPush, info);
    }
}
