using DefProto;
using Google.Protobuf;

namespace GameServer;

/// <summary>Sends requests about the lobby, which the server calls a house: its seats, its game and its invitations.</summary>
public sealed partial class GameService
{
    private SentRequest? leaveRequest;

    /// <summary>
    /// Whether the server is still processing the player's request to leave the lobby. Updates about that lobby are ignored.
    /// </summary>
    private bool IsLeavingLobby => IsPending(leaveRequest);

    public void OnCSHouseJoin(
        string unionId, string familyId, string channelId, long gameId, Action<SCHouseJoin>? succ = null,
        Action<string, string>? err = null) =>
        Ask(
            "house.house.join", new CSHouseJoin { UnionId = unionId, FamilyId = familyId, ChannelId = channelId, GameId = gameId }, succ,
            err);

    public void OnCSHouseExit(bool force) => LeaveLobby<SCHouseExit>("house.house.exit", new CSHouseExit { Force = force });

    public void OnCSHouseGameJoin(int slotId, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameJoin>("house.game.join", new CSHouseGameJoin { SlotId = slotId }, _ => succ?.Invoke(), err);

    public void OnCSHouseGameExit(long gameUid, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameExit>("house.game.exit", new CSHouseGameExit { GameUid = gameUid }, _ => succ?.Invoke(), err);

    public void OnCSHouseGameReady(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady(), _ => succ?.Invoke(), err);

    /// <param name="uid">The uid of the player to kick, or 0 for the player in the given seat.</param>
    public void OnCSHouseGameKick(int slotId, long uid = 0, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { SlotId = slotId, PlayerUid = uid }, _ => succ?.Invoke(), err);

    public void OnCSHouseGameStart(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart(), _ => succ?.Invoke(), err);

    public void OnCSHouseGameChange(long gameId) =>
        LeaveLobby<SCHouseGameChange>("house.game.change", new CSHouseGameChange { NewGameId = gameId });

    public void CSHouseGameChangeModel(HouseGame.Types.ModeType mode, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameChangeModel>(
            "house.game.changeModel", new DefProto.CSHouseGameChangeModel { ModeType = mode }, _ => succ?.Invoke(), err);

    public void CSHouseGameCancelMatch(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCHouseGameCancelMatch>("house.game.cancelMatch", new DefProto.CSHouseGameCancelMatch(), _ => succ?.Invoke(), err);

    public void ChangeMatchMode(int mode, Action? succ = null) =>
        Ask<SCHouseChangeMatchMode>(
            "house.game.changeMatchMode", new CSHouseChangeMatchMode { Mode = (CSHouseChangeMatchMode.Types.Mode)mode },
            _ => succ?.Invoke());

    public void FetchPlayersToInvite(Action<SCHouseGuestList> succ) => Ask("house.guest.list", new CSHouseGuestList(), succ);

    /// <param name="succ">Called with what the lobby can offer: a seat, a place as a spectator, or nothing.</param>
    /// <param name="asSpectator">When accepting, whether the player would also come as a spectator. When declining, whether the refusal is
    /// final.</param>
    public void AnswerLobbyInvitation(
        long inviterUid, bool isAgreed, Action<SCHouseGuestAnswer.Types.Place>? succ = null, bool asSpectator = false) =>
        Ask<SCHouseGuestAnswer>(
            "house.guest.answer", new CSHouseGuestAnswer { InviterUid = inviterUid, IsAgree = isAgreed, Watches = asSpectator },
            reply => succ?.Invoke(reply.Place));

    /// <param name="succ">Called with true if the player was invited, or with false if they are no longer available.</param>
    public void InviteToLobby(long inviteeUid, Action<bool> succ, Action<string, string>? error = null) =>
        Ask<SCHouseGuestInvite>(
            "house.guest.invite", new CSHouseGuestInvite { PlayerUid = inviteeUid }, reply => succ(reply.IsInvited), error);

    public void PlayerRejoinedVoiceRoom(long playerUid, bool isInVoiceRoom) =>
        Ask<SCHouseClientBroadcast>(
            "house.client.broadcast", new CSHouseClientBroadcast { PlayerId = playerUid, InRoom = isInVoiceRoom }, null);

    private void LeaveLobby<TReply>(string route, IMessage message) where TReply : IMessage<TReply>, new()
    {
        if (_client is { } client) leaveRequest = new(client, client.Request<TReply>(route, message, null));
    }
}
