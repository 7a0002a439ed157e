/*
 * Keeps the latest team and ranked game messages for code that asks later, and then passes them
 * on.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    public SCGameTeamInfoPush? LastTeamInfoPushData { get; private set; }

    /// <summary>The server time at which the last team update arrived, in milliseconds.</summary>
    public long CommonTeamInfoUpdateStamp { get; private set; }

    [Push("game.team.info_push")]
    private void OnCommonTeamInfoUpdate(SCGameTeamInfoPush push)
    {
        // Store the message and its time first, so that code reached through UpdateTeamInfo reads
        // the new values.
        LastTeamInfoPushData = push;
        CommonTeamInfoUpdateStamp = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        CommonTeamController.Instance.UpdateTeamInfo(push);
    }

    [Push("room.qualifying.game_push")]
    private void OnSCRoomQualifyingGamePush(SCRoomQualifyingGamePush push)
    {
        // Listeners may read QualifyingGameData, so set it before dispatching.
        FormTeamDataManager.Instance.QualifyingGameData = push;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameQualifyingGamePush, push);
    }
}
