/*
 * Receives the messages that the server sends on its own. Invitations, ride states and replies go
 * to ParkDataManager, which keeps the park's data, while chessboard changes go out as an event.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.facility.invite_push")]
    private void OnSCFacilityInvitePush(SCFacilityInvitePush push) => ParkDataManager.Instance.OnSCFacilityInvitePush(push);

    [Push("room.facility.state_push")]
    private void OnSCFacilityStatePush(SCFacilityStatePush push)
    {
        // The update may arrive after the player has left the park, when there is no GameManager.
        if (!GameManager.CheckNull()) ParkDataManager.Instance.UpdateFacilityStatePush(push);
    }

    [Push("room.facility.reply_push")]
    private void OnSCFacilityReplyPush(SCFacilityReplyPush push) => ParkDataManager.Instance.OnSCFacilityReplyPush(push);

    /// <summary>
    /// Listeners get the whole message as the event's argument.
    /// </summary>
    [Push("room.chessboard.sync_push")]
    private void OnChessmanUpdatePush(SCChessboardSyncPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGobangChessmanUpdate, push);
}
