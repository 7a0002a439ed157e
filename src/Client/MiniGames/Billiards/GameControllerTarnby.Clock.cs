using State = DefProto.Billiards.Types.State;

namespace Client;

/// <summary>Limits the time for each turn in billiards. The limit is in real time, because the scene runs at double speed.</summary>
public sealed partial class GameControllerTarnby
{
    private const float WarningShare = 0.25f;

    private int currentImage = 1;
    private bool timeSoundsStarted;
    private SceneObject? turnBanner;

    /// <summary>Starts the countdown for a new turn.</summary>
    /// <param name="currentTimer">1 for the player's own team, 2 for the opponents.</param>
    public void resetTimers(int currentTimer, bool showMessageBool)
    {
        stopSound();
        foreach (var portrait in portraits) portrait.Fill = 1;
        currentImage = currentTimer;
        if (Game is { MissedTime: > 0 } late) Spend(late, late.MissedTime);
        if (currentTimer != 1) HideOwnTurn();
        if (showMessageBool && Game is { } game)
        {
            var round = game.CurrentRoundId;
            if (!game.IsSpectator || game.CurrentIsCombo) ShowTurn(game);
            if (currentTimer == 1)
            {
                showMessage(
                    OwnTurn,
                    () => Game is { CurrentRoundState.State: State.Sstarting, CanOperate: true } now && now.CurrentRoundId == round);
            }
        }
        Table.stopTimer = false;
    }

    public void stopSound()
    {
        warning?.Stop();
        timeSoundsStarted = false;
    }

    /// <summary>Ends the turn of opponents who have all left, if their time has already run out.</summary>
    public void TryCheckTimerClock()
    {
        if (cueController.isServer || Game?.CurrentRoundState?.State != State.Sstarting || portraits[1].Fill > 0) return;
        Table.stopTimer = true;
        TakeTurnOfAbsent();
    }

    private void ShowTurn(SubGameBilliard game)
    {
        turnBanner = turnMessage.Object.CopyTo(turnMessage.Object.Parent!);
        turnBanner.IsActive = true;
        turnBanner.Get<BilliardTurnMessage>()!.Show(currentImage == 1, game.CurrentIsCombo, game.CurrentComboCount);
    }

    private void RunClock()
    {
        if (Table.stopTimer || Game is not { IsGameRunning: true } game) return;
        var isLeft = IsLeft(game);
        var left = Spend(game, World.Time.UnscaledDelta);
        if (!game.IsSpectator && isLeft && left < WarningShare && !timeSoundsStarted)
        {
            timeSoundsStarted = true;
            warning?.Play();
        }
        if (left > 0) return;
        Table.stopTimer = true;
        if (game.IsSpectator) return;
        if (isLeft) EndOwnTurn(game);
        else
        {
            showMessage($"【{game.OtherPlayerName}】操作超时");
            TakeTurnOfAbsent();
        }
    }

    private bool IsLeft(SubGameBilliard game) =>
        game.IsSpectator ? game.CurrentRoundTeamId == game.LeftTeam?.TeamId : currentImage == 1;

    /// <summary>Reduces the time that the current team has left for its turn.</summary>
    /// <returns>The remaining share of the time, from 0 to 1.</returns>
    private float Spend(SubGameBilliard game, float seconds)
    {
        var left = 0f;
        for (var i = IsLeft(game) ? 0 : 1; i < portraits.Length; i += 2)
        {
            portraits[i].Fill -= seconds / Table.playerTime;
            left = MathF.Max(left, portraits[i].Fill);
        }
        return left;
    }

    private void EndOwnTurn(SubGameBilliard game)
    {
        LetGo();
        if (game.LeftTeam!.IsLeader(OwnUid))
        {
            GameService.Instance.BilliardNextRound(game.RightTeam!.TeamId);
            SubGameBilliard.ReportBilliardFlow("Round Next", "time out");
        }
        showMessage("您操作超时");
    }

    /// <summary>Cancels the shot that the player is preparing, and lets go of the white ball if they are moving it.</summary>
    private void LetGo()
    {
        stopSound();
        shotPowerScript.resetCue();
        shotPowerScript.deactivate();
        cueController.shouldShot = cueController.shotAnimPlaying = false;
        cueController.spinController.hideController();
        cueController.EndMovingWhiteBall();
        cueController.ballHand.IsActive = false;
    }

    private static void TakeTurnOfAbsent()
    {
        if (Game is not { LeftTeam: { } own } game || game.CurrentRoundTeam?.AllMemberOffline() != true || !own.IsLeader(OwnUid)) return;
        GameService.Instance.BilliardNextRound(own.TeamId);
        SubGameBilliard.ReportBilliardFlow("Round Next", "time out");
    }
}
