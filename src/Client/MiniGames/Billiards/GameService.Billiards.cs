/*
 * Receives billiards messages that the server sends unasked. The Push attribute ties each handler
 * to a route, whose text has to match the server's. The handlers for room routes pass the message
 * on unchanged as an event, so the table's components needn't know GameService. Those for user
 * routes update DataManager and CueManager directly.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    /// <summary>
    /// Reports a round's state, which this client itself sends with StartShotBall and BallMoveEnd.
    /// </summary>
    [Push("room.billiards.roundState_push")]
    private void OnBilliardRoundStatePush(SCBilliardsRoundStatePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardRoundUpdate, push);

    [Push("room.billiards.balls_push")]
    private void OnBilliardBallsUpdatePush(SCBilliardsBallUpdatePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardBallsUpdatePush, push);

    /// <summary>
    /// Brings what BilliardBroadcast sends from a client. The action is packed in an Any there, so
    /// a listener has to choose the message type to unpack by the Type number.
    /// </summary>
    [Push("room.billiards.broadcast_push")]
    private void OnBilliardBroadcastPush(SCBilliardsBroadcast push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardCustomBroadcast, push);

    [Push("room.billiards.end")]
    private void OnBilliardGameEnd(SCBilliardsEnd push) => EventDispatcher.Instance.DispatchEvent(EventType.BilliardGameEnd, push);

    [Push("room.billiards.update")]
    private void OnBilliardGameDataPush(SCBilliardsDataPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardGameDataPush, push);

    /// <summary>
    /// GameControllerTarnby listens for this only while it is enabled.
    /// </summary>
    [Push("room.billiards.giftInfo_push")]
    private void OnBilliardGiftInfoPush(SCBilliardsGiftInfoPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardGiftInfoPush, push);

    [Push("room.billiards.quit_push")]
    private void OnBilliardCanLeavePush(SCBilliardsQuitPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardCanLeavePush, push);

    [Push("room.billiards.operator_push")]
    private void OnBilliardOperatorPush(SCBilliardsOperatorPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardOperatorChange, push);

    [Push("room.billiards.leader_push")]
    private void OnBilliardLeaderChangePush(SCBilliardsLeaderChangePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardLeaderChangePush, push);

    /// <summary>Updates the player's coins and cues.</summary>
    [Push("user.user.info_push")]
    private void OnUserInfoPush(SCUserInfoPush push)
    {
        DataManager.Instance.UpdateMoney(push.GoldCoin, push.GiftCoin);
        CueManager.Instance.UpdateOwnCues(push.Props);
    }

    /// <summary>
    /// Goes straight to CueManager without an event, as the cues in OnUserInfoPush do.
    /// </summary>
    [Push("user.goods.send_push")]
    private void OnUserGoodsSendPush(SCUserGoodsSendPush push) => CueManager.Instance.RecvCues(push);
}
