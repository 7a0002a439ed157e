using State = DefProto.Billiards.Types.State;

namespace Client;

/// <summary>Limits the time for each turn in billiards. The limit is in real seconds, although the scene runs at double speed.</summary>
public sealed partial class GameControllerTarnby
{
    private const float WarningShare = 0.25f;

    private int currentImage = 1;
    private bool timeSoundsStarted;
    private SceneObject? turnBanner;

    /// <summary>Starts the countdown for a new turn.</summary>
    /// <param name="currentTimer">1 for the player's own team, 2 for the opponents.</param>
    public void resetTimers(int currentTimer, bool announcesTurn)
    {
        stopSound();
        foreach (var portrait in portraits) portrait.RemainingTimeShare = 1;
        currentImage = currentTimer;
        if (Game is { MissedTime: > 0 } late) ReduceTurnTime(late, late.MissedTime);
        if (currentTimer != 1) HideOwnTurnMessage();
        if (announcesTurn && Game is { } game)
        {
            var round = game.CurrentRoundId;
            if (!game.IsSpectator || game.CurrentIsCombo) ShowTurnBanner(game);
            if (currentTimer == 1)
            {
                showMessage(
                    OwnTurnMessage,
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

    /// <summary>Ends the opponents' turn if their time is up and all of them have left.</summary>
    public void TryCheckTimerClock()
    {
        if (cueController.isServer || Game?.CurrentRoundState?.State != State.Sstarting || portraits[1].RemainingTimeShare > 0) return;
        Table.stopTimer = true;
        SkipTurnOfAbsentOpponents();
    }

    private void ShowTurnBanner(SubGameBilliard game)
    {
        turnBanner = turnMessage.Object.CopyTo(turnMessage.Object.Parent!);
        turnBanner.IsActive = true;
        turnBanner.Get<BilliardTurnMessage>()!.Show(currentImage == 1, game.CurrentIsCombo, game.CurrentComboCount);
    }

    private void UpdateCountdown()
    {
        if (Table.stopTimer || Game is not { IsGameRunning: true } game) return;
        var isLeft = IsLeftTeamsTurn(game);
        var remainingShare = ReduceTurnTime(game, World.Time.UnscaledDelta);
        if (!game.IsSpectator && isLeft && remainingShare < WarningShare && !timeSoundsStarted)
        {
            timeSoundsStarted = true;
            warning?.Play();
        }
        if (remainingShare > 0) return;
        Table.stopTimer = true;
        if (game.IsSpectator) return;
        if (isLeft) EndOwnTurn(game);
        else
        {
            showMessage($"【{game.OtherPlayerName}】操作超时");
            SkipTurnOfAbsentOpponents();
        }
    }

    private bool IsLeftTeamsTurn(SubGameBilliard game) =>
        game.IsSpectator ? game.CurrentRoundTeamId == game.LeftTeam?.TeamId : currentImage == 1;

    /// <summary>Reduces the time that the current team has left for its turn. Returns the remaining share, from 0 to 1.</summary>
    private float ReduceTurnTime(SubGameBilliard game, float elapsedSeconds)
    {
        var remainingShare = 0f;
        for (var i = IsLeftTeamsTurn(game) ? 0 : 1; i < portraits.Length; i += 2)
        {
            portraits[i].RemainingTimeShare -= elapsedSeconds / Table.playerTime;
            remainingShare = MathF.Max(remainingShare, portraits[i].RemainingTimeShare);
        }
        return remainingShare;
    }

    private void EndOwnTurn(SubGameBilliard game)
    {
        CancelShot();
        if (game.LeftTeam!.IsLeader(OwnUid))
        {
            GameService.Instance.BilliardNextRound(game.RightTeam!.TeamId);
            SubGameBilliard.ReportBilliardFlow("Round Next", "time out");
        }
        showMessage("您操作超时");
    }

    /// <summary>Cancels the shot that the player is preparing, and lets go of the white ball if they are moving it.</summary>
    private void CancelShot()
    {
        stopSound();
        shotPowerScript.resetCue();
        shotPowerScript.deactivate();
        cueController.shouldShot = cueController.shotAnimPlaying = false;
        cueController.spinController.hideController();
        cueController.StopDraggingWhiteBall();
        cueController.ballHand.IsActive = false;
    }

    private static void SkipTurnOfAbsentOpponents()
    {
        if (Game is not { LeftTeam: { } own } game || game.CurrentRoundTeam?.AllMemberOffline() != true || !own.IsLeader(OwnUid)) return;
        GameService.Instance.BilliardNextRound(own.TeamId);
        SubGameBilliard.ReportBilliardFlow("Round Next", "time out");
    }
}
