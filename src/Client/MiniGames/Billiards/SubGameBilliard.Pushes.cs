/*
 * Applies the server's messages to a running match. Round states and ball positions are stored
 * first and then announced as events, so that listeners read the new values, while the actions of
 * other players go straight to the cue controller. SubscribeToMatchEvents connects the handlers
 * only after the match data has been stored, because they look up teams and players in it.
 * BeginRound uses the combo count to ask for gifts, and the two online handlers maintain the list
 * behind OnlinePlayerCount.
 */
using DefProto;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;
using GiftType = DefProto.Billiards.Types.GiftType;
using Relayed = DefProto.BilliardsCustomData.Types.Type;
using State = DefProto.Billiards.Types.State;

namespace Client;

/// <summary>Handles the server's messages during a billiards match.</summary>
public sealed partial class SubGameBilliard
{
    /// <summary>Reports each step of a turn, so that developers can find out why a match hangs.</summary>
    public static void ReportBilliardFlow(string stepName, string details)
    {
        // Stays empty while there is no cue controller, so the step is reported even then.
        var extra = "";
        if (Table.cueController is { } cue)
            extra = $"isServer:{cue.isServer}," + (cue.isServer ? $"isSelfShotting:{cue.isSelfShotting}," : "");
        TrackPointManager.ReportInfoMsg("BilliardRoundFlow", $"state:{stepName};info:{details};{extra}");
    }

    public static void ReportBilliardFlowExceptional(string problem, string details) =>
        TrackPointManager.ReportInfoMsg("BilliardRoundFlowEX", $"exceptional:{problem};info:{details}");

    /// <summary>Subscribes to those messages from the server that can only be handled after the match has been loaded.</summary>
    private void SubscribeToMatchEvents()
    {
        // Called near the end of OnMatchDataReceived, which ignores repeated match data, so no
        // handler is added twice. Init has already subscribed to the match data and the match end.
        var events = EventDispatcher.Instance;
        events.AddListener<SCBilliardsRoundStatePush>(EventType.BilliardRoundUpdate, OnRoundStateReceived);
        events.AddListener<SCBilliardsBallUpdatePush>(EventType.BilliardBallsUpdatePush, OnBallPositionsReceived);
        events.AddListener<SCBilliardsBroadcast>(EventType.BilliardCustomBroadcast, OnPlayerActionReceived);
        events.AddListener<SCBilliardsQuitPush>(EventType.BilliardCanLeavePush, OnLeavingAllowed);
        events.AddListener<SCBilliardsOperatorPush>(EventType.BilliardOperatorChange, OnCueUserChanged);
        events.AddListener<long>(EventType.BilliardPlayerOnlinePush, OnPlayerOnline);
        events.AddListener<long>(EventType.SubGamePlayerExitScene, OnPlayerLeave);
        events.AddListener<SCBilliardsLeaderChangePush>(EventType.BilliardLeaderChangePush, OnTeamLeadersChanged);
        events.AddListener<SCBilliardsGiftInfoPush>(EventType.BilliardGiftInfoPush, TrackOwnSpecialGift);
    }

    private void OnRoundStateReceived(SCBilliardsRoundStatePush push)
    {
        // Store the state before dispatching, because CurrentRoundId, CurrentRoundTeamId and
        // AwaitsPlayer are computed from it. RestoreMatch also calls this method directly, with a
        // message built from the saved round.
        CurrentRoundState = push;
        var events = EventDispatcher.Instance;
        switch (push.State)
        {
            case State.Send:
                events.DispatchEvent(EventType.BilliardRoundEnd);
                break;
            case State.Sshotting:
                // Not cleared when the round ends, so it still names the last shooter after the
                // balls have stopped.
                CurrentShotPlayerUid = push.CurShottingPlayerUid;
                events.DispatchEvent(EventType.BilliardRoundShot);
                break;
            case State.Sstarting:
                // Must come before the event, so that listeners find the new combo count.
                BeginRound(push);
                events.DispatchEvent(EventType.BilliardRoundStart);
                break;
        }
    }

    private void BeginRound(SCBilliardsRoundStatePush push)
    {
        CurrentComboCount = push.CurCombats;
        // Only the exact counts match: a run that goes 3, 4, 5 gives TripleHit, then nothing, then
        // PentaHit.
        var gift = push.CurCombats switch
        {
            3 => GiftType.TripleHit,
            5 => GiftType.PentaHit,
            _ => GiftType.Gtunknown,
        };
        if (!isFirstRound)
        {
            // Only the leader's client sends the request, so a team of two asks once and not
            // twice.
            if (gift != GiftType.Gtunknown && GetTeamById(push.CurTeamId)?.IsLeader(OwnUid) == true)
                GameService.Instance.BilliardRequestGift((int)gift);
            return;
        }
        isFirstRound = false;
        // Someone who rejoins enters a match already under way, so the message about who breaks is
        // left out.
        if (Data!.IsReconnect) return;
        // Spectators have no opponents, so show them the name of the team that starts.
        var name = IsSpectator ? GetTeamName(push.CurTeamId) : OtherPlayerName;
        Table.gameControllerScript?.showMessage(IsSelfTeam(push.CurTeamId) ? "由您开球，祝您好运" : $"由【{name}】开球");
    }

    /// <summary>Returns the names of a team's players, or the word for "opponents" if the player faces a team of two.</summary>
    internal string GetTeamName(int teamId) =>
        GetTeamById(teamId) is { } team && (IsSpectator || team.PlayerUids.Count == 1)
            ? string.Join("和", team.PlayerUids.Select(uid => GetPlayerInfo(uid)?.Nickname))
            : "对手";

    private void OnBallPositionsReceived(SCBilliardsBallUpdatePush push)
    {
        StoreBallStates(push.Balls);
        // Positions count as final only if the Send state came first. An update during Sshotting
        // is stored and announced too, but leaves this false.
        HasFinalBalls = CurrentRoundState?.State == State.Send;
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardBallsUpdate);
    }

    private void OnPlayerActionReceived(SCBilliardsBroadcast push)
    {
        if (push.Data?.Data is not { } data) return;
        // Handled before the check for the cue controller, because it needs only the table. The
        // payload's type is enough here, so it is not unpacked.
        if (push.Data.Type == (int)Relayed.EballStriked)
        {
            if (data.Is(BilliardsCustomData.Types.BallStriked.Descriptor)) Table.ballsStriked = true;
            return;
        }
        if (Table.cueController is not { } cue) return;
        // An action whose payload does not unpack to the expected type matches no case and is
        // ignored.
        switch ((Relayed)push.Data.Type)
        {
            case Relayed.EcheckBallsTypes when data.TryUnpack<BilliardsCustomData.Types.CheckBallTypesParam>(out var types):
                ApplyBallTypes(cue, types);
                break;
            case Relayed.EfaultMessage when data.TryUnpack<BilliardsCustomData.Types.FaultMessageParam>(out var fault):
                cue.DealFaultMessage(fault.FaultMessage);
                break;
            // This and the following cases skip the player's own actions. SpinController, for
            // example, moves its mark before it broadcasts, so applying its own message later
            // could pull the mark back to an older place.
            case Relayed.ErotateCue when data.TryUnpack<BilliardsCustomData.Types.RotateCueParam>(out var turn) && turn.OriginUid != OwnUid:
                cue.OnRotateCue(turn.Rotation);
                break;
            case Relayed.EmoveCue when data.TryUnpack<BilliardsCustomData.Types.MoveCueParam>(out var move) && move.OriginUid != OwnUid:
                cue.OnMoveCue(move.Position);
                break;
            case Relayed.EshotPosition when data.TryUnpack<BilliardsCustomData.Types.ShotPositionParam>(out var spin)
                && spin.OriginUid != OwnUid:
                cue.OnShotPositionChange(spin.Position);
                break;
            case Relayed.EmoveWhiteBall when data.TryUnpack<BilliardsCustomData.Types.MoveWhiteBallParam>(out var white)
                && white.OriginUid != OwnUid:
                cue.OnMoveWhiteBall(white);
                break;
            case Relayed.EshotForce when data.TryUnpack<BilliardsCustomData.Types.ShotForceParam>(out var force)
                && force.OriginUid != OwnUid:
                cue.ChangeHitForce(force.HitForce);
                break;
        }
    }

    /// <summary>
    /// Assigns the solid and striped balls to the teams. The message contains the type for the opponents of the player who struck.
    /// </summary>
    private void ApplyBallTypes(CueControllerTarnby cue, BilliardsCustomData.Types.CheckBallTypesParam param)
    {
        // The argument of checkBallsTypes1 tells whether the left team plays the solids, as in
        // RestoreMatch. If the message says solids, an opponent of the striker passes true, and
        // the striker's waiting teammate passes false. A spectator passes true only if
        // SetPlayerUid is the first player of the left team.
        var areSolids = param.Type == BallType.SolidsBall;
        if (cue is { isServer: true, isSelfShotting: true }) return;
        if (cue.isServer) cue.checkBallsTypes1(!areSolids);
        else if (IsSpectator) cue.checkBallsTypes1(areSolids == (param.SetPlayerUid == LeftTeam!.PlayerUids.FirstOrDefault()));
        else cue.checkBallsTypes1(areSolids);
    }

    private void OnCueUserChanged(SCBilliardsOperatorPush push)
    {
        // Set this first, because HasOperator and IsOperator below are computed from it. A uid of
        // 0 means that nobody is using the cue.
        CurrentOperator = push.CurPlayerUid;
        if (Table.cueController is not { } cue) return;
        if (!HasOperator) cue.OnOtherPlayerMovedWhiteBall();
        if (IsSpectator) return;
        // The notice appears only while someone else holds the cue: it is off for uid 0 and for
        // the player's own uid.
        Table.gameControllerScript?.SetOperationTxtObjState(cue.isServer && HasOperator && !IsOperator);
    }

    private void OnTeamLeadersChanged(SCBilliardsLeaderChangePush push)
    {
        // Teams that the message does not name keep their leader, and unknown team IDs are
        // skipped.
        foreach (var (id, uid) in push.LeaderByTeamId)
            if (GetTeamById((int)id) is { } team) team.LeaderUid = uid;
    }

    private void OnPlayerOnline(long uid)
    {
        // Lets in only players of this match, each of them once, so that OnlinePlayerCount stays
        // correct. OnMatchDataReceived also calls this for players who are already online.
        if (!IsTablePlayer(uid) || netPlayers.Contains(uid)) return;
        netPlayers.Add(uid);
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardPlayerJoinGame, uid);
    }

    private void OnPlayerLeave(long uid)
    {
        // Remove returns false for a uid that is not in the list, so a leaving spectator causes no
        // event.
        if (netPlayers.Remove(uid)) EventDispatcher.Instance.DispatchEvent(EventType.BilliardPlayerLeaveGame, uid);
    }
}
