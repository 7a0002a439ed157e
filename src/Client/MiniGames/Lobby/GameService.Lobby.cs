/*
 * Receives the server's pushes about matches, groups, teams, lobbies and scratch cards, and hands
 * each to whoever deals with it. The Push attribute names the route of a handler. Group and team
 * messages go to their controllers, lobby updates to FormTeamDataManager, and the rest to
 * listeners through EventDispatcher.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("game.match.state_push")]
    private void OnSCMatchStatePush(SCMatchStatePush push) => EventDispatcher.Instance.DispatchEvent(EventType.MatchStateUpdate, push);

    [Push("game.group.push")]
    private void OnGroupInfoPush(SCGroupPush push) => MatchGroupController.Instance.OnGroupInfoPush(push);

    [Push("game.group.remove_push")]
    private void OnGroupRemovePush(SCGroupRemovePush push) => MatchGroupController.Instance.OnGroupRemovePush(push);

    [Push("game.team.invite_push")]
    private void OnCommonTeamInvitePush(SCGameTeamInvitePush push) => CommonTeamController.Instance.OnInvitePush(push);

    [Push("game.team.reply_push")]
    private void OnCommonTeamInviteReplyPush(SCGameTeamReplyPush push) => CommonTeamController.Instance.OnInviteReplyPush(push);

    [Push("house.game.update")]
    private void OnSCHouseGameUpdate(SCHouseGameUpdate push)
    {
        // An update about the old lobby can arrive while the request to leave it is pending.
        // Storing it would bring that lobby back, so it is dropped. OnCSHouseExit and
        // OnCSHouseGameChange start such a request.
        if (!IsLeavingLobby) FormTeamDataManager.Instance.SetSCHouseGameUpdate(push);
    }

    [Push("house.client.broadcast")]
    private void OnSCHouseClientBroadcast(SCHouseClientBroadcast push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.GameHousePlayerRejoinedVoiceRoom, push);

    /// <summary>
    /// The scratch card pushes are dispatched with the whole message as the event's argument.
    /// </summary>
    [Push("game.scratch.cardsBag_push")]
    private void OnSCGameScratchCardsBagPush(SCGameScratchCardsBagPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameScratchCardsBagPush, push);

    [Push("game.scratch.card_push")]
    private void OnSCGameScratchCardPush(SCGameScratchCardPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameScratchCardPush, push);

    [Push("game.scratch.scratch_push")]
    private void OnSCGameScratchScratchPush(SCGameScratchScratchPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGameScratchScratchPush, push);

    [Push("game.scratch.claim_push")]
    private void OnSCGameScratchClaimPush(SCGameScratchClaimPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGameScratchClaimPush, push);
}
