/*
 * Turns what happens at the billiards table into messages for the server. Notify calls name no
 * reply, while Ask calls name the reply type and can take callbacks for success and failure. A
 * shot is reported by StartShotBall and then BallMoveEnd, which share a route and differ in the
 * state they send. The outcome of a turn or match goes through UploadRoundResult.
 */
using DefProto;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Result = DefProto.Billiards.Types.Result;
using State = DefProto.Billiards.Types.State;

namespace GameServer;

/// <summary>The requests and messages that a billiards player's client sends to the server.</summary>
public sealed partial class GameService
{
    /// <summary>Sends what the player does at the table to the other clients.</summary>
    public void BilliardBroadcast(BilliardsCustomData.Types.Type actionType, IMessage actionData) =>
        Notify("room.billiards.broadcast", new CSBilliardsBroadcast
        {
            Data = new BilliardsCustomData
            {
                Type = (int)actionType, TimeStamp = TimeUtil.GetServerTimeStampToMilliseconds(), Data = Any.Pack(actionData)
            },
        });

    /// <summary>
    /// The index in the list becomes the ball's Id, so the list must be in order of ball number,
    /// with the white ball at 0. Potted balls keep their place, and ToMessage marks them with
    /// IsFinished.
    /// </summary>
    public void UploadBallsState(IReadOnlyList<LockZPosition> balls) =>
        Notify("room.billiards.balls", new CSBilliardsBallUpdate { Balls = { balls.Select((ball, i) => ball.ToMessage(i)) } });

    public void StartShotBall(long roundId, long shooterUid) =>
        Ask<SCBilliardsRoundState>(
            "room.billiards.roundState",
            new CSBilliardsRoundState { RoundId = roundId, State = State.Sshotting, CurShottingPlayerUid = shooterUid }, null);

    public void BallMoveEnd(long roundId, Action<SCBilliardsRoundState>? succ = null, Action<string, string>? err = null) =>
        Ask("room.billiards.roundState", new CSBilliardsRoundState { RoundId = roundId, State = State.Send }, succ, err);

    public void BilliardWin(int winnerTeamId) => UploadRoundResult(true, true, 0, winnerTeamId);

    /// <summary>
    /// Takes the id of the winning team, although the result it sends is Rloser.
    /// </summary>
    public void BilliardLose(int winnerTeamId) => UploadRoundResult(true, false, 0, winnerTeamId);

    /// <summary>
    /// Ends the turn but not the match. When time runs out, a team leader's client passes the
    /// opponents' id after its own turn, or its own team's id if all opponents are offline.
    /// </summary>
    public void BilliardNextRound(int nextTeamId) => UploadRoundResult(false, false, nextTeamId, 0);

    public void BilliardRequestGift(int giftType) =>
        Ask<SCBilliardsGiftInfo>("room.billiards.giftInfo", new CSBilliardsGiftInfo { GiftType = giftType }, null);

    /// <summary>Asks the server whether the player may leave the finished match.</summary>
    public void BilliardRequestLeave(Action? onFailure = null) =>
        Ask<SCBilliardsQuit>("room.billiards.quit", new CSBilliardsQuit(), null, (_, _) => onFailure?.Invoke());

    public void BilliardStartOperate(Action<SCBilliardsStartOperate>? succ = null, Action<string, string>? err = null) =>
        Ask("room.billiards.startOperate", new CSBilliardsStartOperate(), succ, err);

    public void BilliardEndOperate() => Ask<SCBilliardsEndOperate>("room.billiards.endOperate", new CSBilliardsEndOperate(), null);

    public void BilliardsChangeCue(int cueId, Action? succ = null) =>
        Ask<SCBilliardsChangeCue>("house.billiards.changeCue", new CSBilliardsChangeCue { CueId = cueId }, _ => succ?.Invoke());

    /// <summary>
    /// hasWon matters only if isMatchOver is true. For example, BilliardNextRound(2) sends Rnone
    /// with NextTeamId 2 and WinnerTeamId 0.
    /// </summary>
    private void UploadRoundResult(bool isMatchOver, bool hasWon, int nextTeamId, int winnerTeamId) =>
        Ask<SCBilliardsRoundEnd>("room.billiards.roundEnd", new CSBilliardsRoundEnd
        {
            Result = !isMatchOver ? Result.Rnone : hasWon ? Result.Rwinner : Result.Rloser,
            NextTeamId = nextTeamId,
            WinnerTeamId = winnerTeamId,
        }, null);
}
