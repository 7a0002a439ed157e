using DefProto;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;
using GiftType = DefProto.Billiards.Types.GiftType;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>Plays the player's own shots, and judges them by the rules of billiards.</summary>
public sealed partial class CueControllerTarnby
{
    private const string InvalidStrike = "Invalid Strike";
    private const string PotedWhite = "You poted cue ball";
    private const string TouchedNone = "Cue ball didn't strike another ball";

    /// <summary>Strikes the white ball as soon as the animated cue has reached it.</summary>
    private void StrikeWhenCueArrives()
    {
        if (!shouldShot || shotAnimPlaying || Table.stopTimer || steps < 1 || !isServer || subGame is not { } game) return;
        shotMyTurnDone = ballsInMovement = dataSent = Table.stopTimer = true;
        shouldShot = opponentBallsStoped = hasSelfBallMoved = reportSelfBallMovedEnd = Table.hasCueInHand = false;
        alreadySendData = 0;
        hitSound?.Volume = Math.Clamp(steps / 36f, 0.08f, 1);
        hitSound?.Play();
        gameController.stopSound();
        WhiteBall.rigid.Strike(
            AimDirection * BallTable.SpeedPerPowerStep * steps, new Vector2(-trickShotAdd.Y, -trickShotAdd.Z) / BallTable.Radius);
        GameService.Instance.StartShotBall(game.CurrentRoundId, OwnUid);
        GameService.Instance.BilliardEndOperate();
        SubGameBilliard.ReportBilliardFlow("Shot Start", "");
        HideAllControllers();
        steps = 0;
    }

    private void OnRoundEnd()
    {
        if (subGame is not { } game) return;
        if (isServer && isSelfShotting)
        {
            JudgeShot();
            return;
        }
        if (isServer && !game.IsPlayerOnline(game.CurrentShotPlayerUid))
        {
            dataSent = true;
            JudgeShot();
        }
        if (Debug_NeedReportOnRoundEnd) TrackPointManager.ReportInfoMsg("BilliardRoundStuckInfo", "normal finish");
        Debug_NeedReportOnRoundEnd = Debug_OpponentShotStart = false;
        if (isServer) return;
        if (game.CurrentRoundTeam?.AllMemberOffline() == true) EndShotOfAbsentOpponents();
        startMovement = false;
    }

    /// <summary>Judges the player's shot by the rules when all balls have stopped.</summary>
    private void JudgeShot()
    {
        SubGameBilliard.ReportBilliardFlow("Shot Check", "");
        if (subGame is not { LeftTeam: { } own, RightTeam: { } other } game) return;
        if (Table.iWon || Table.iLost)
        {
            if (Table.iWon && !Table.wasFault)
            {
                var gift = game.CurrentComboCount switch { 2 => GiftType.TripleHit, 4 => GiftType.PentaHit, _ => GiftType.Gtunknown };
                if (gift != GiftType.Gtunknown) GameService.Instance.BilliardRequestGift((int)gift);
                GameService.Instance.BilliardWin(own.TeamId);
            }
            else
            {
                GameService.Instance.BilliardLose(other.TeamId);
            }
            SubGameBilliard.ReportBilliardFlow("Report Result", "call from check shot");
            return;
        }
        var isValidStrike = Table.ballsStriked || Table.validPot || Table.ballTouchBeforeStrike.Count > 3;
        Table.ballsStriked = true;
        GameService.Instance.BilliardBroadcast(Relayed.EballStriked, new BilliardsCustomData.Types.BallStriked());
        if (isValidStrike)
        {
            AssignBallTypes(Table.wasFault);
            if (!Table.firstBallTouched) RecordFoul(TouchedNone);
            else if (Table.ballTouchedBand == 0) RecordFoul("No balls hit the ray after first contact");
            if (!Table.validPot) RecordFoul("");
            if (Table.faultMessage == PotedWhite) getNewWhiteBallPosition(true);
        }
        else
        {
            RecordFoul("");
            Table.faultMessage = InvalidStrike;
            getNewWhiteBallPosition(false);
        }
        Table.ballTouchBeforeStrike.Clear();
        opponentBallsStoped = true;
    }

    private static void RecordFoul(string message)
    {
        Table.wasFault = true;
        if (Table.faultMessage.Length == 0) Table.faultMessage = message;
    }

    /// <summary>Assigns the solid and striped balls to the teams if a shot without a foul has potted only one kind.</summary>
    private void AssignBallTypes(bool isFoul)
    {
        if (!isFoul && !Table.playersHaveTypes && Table.noTypesPotedSolid != Table.noTypesPotedStriped)
        {
            var solids = Table.noTypesPotedSolid;
            checkBallsTypes1(solids);
            GameService.Instance.BilliardBroadcast(Relayed.EcheckBallsTypes, new BilliardsCustomData.Types.CheckBallTypesParam
            {
                Type = solids ? BallType.StripesBall : BallType.SolidsBall,
                SetPlayerUid = subGame?.RightTeam?.PlayerUids.FirstOrDefault() ?? 0,
            });
        }
        Table.noTypesPotedSolid = Table.noTypesPotedStriped = false;
    }

    /// <summary>Assigns the solid and striped balls to the teams.</summary>
    /// <param name="setSolid">True if the player's own team plays the solid balls.</param>
    public void checkBallsTypes1(bool setSolid)
    {
        if (Table.playersHaveTypes) return;
        Table.playersHaveTypes = true;
        Table.ownSolids = setSolid;
        PotedBallsGUIController.Find(World)?.showPotedBalls(setSolid);
    }

    /// <summary>
    /// Shows that a teammate or an opponent has committed a foul, and puts the white ball back on the table if necessary.
    /// </summary>
    public void DealFaultMessage(string faultMessage)
    {
        if (isServer && isSelfShotting || subGame is not { } game) return;
        if (faultMessage == InvalidStrike || faultMessage == TouchedNone && !Table.ballsStriked) getNewWhiteBallPosition(false);
        else if (faultMessage == PotedWhite) getNewWhiteBallPosition(true);
        if (isServer)
        {
            gameController.ShowFaultMessage();
            gameController.showMessage("您的队友击球犯规");
        }
        else
        {
            if (!game.IsSpectator)
            {
                Table.hasCueInHand = true;
                ShowWhiteBallMarker();
            }
            gameController.showMessage($"【{(game.IsSpectator ? game.GetTeamName(game.CurrentRoundTeamId) : game.OtherPlayerName)}】击球犯规");
        }
        Table.faultMessage = "";
    }

    /// <summary>Puts the white ball back on the table.</summary>
    /// <param name="center">True for the centre of the table, false for the ball's position at the start of the match.</param>
    public void getNewWhiteBallPosition(bool center)
    {
        WhiteBall.PlaceOnTable(spawnBalls.Table.FindWhiteBallPosition(center));
        var marker = ballHand.Transform;
        marker.Position = new Vector3(WhiteBallPosition, marker.Position.Z);
    }
}
