/*
 * Turns lobby updates into calls to the host app's room manager. SetSCHouseGameUpdate calls
 * InformFennik before it replaces m_HouseGameUpdateData, so that field still holds the previous
 * update here and can be compared with the new one. The first update reports each player in full;
 * later ones report joins, players who became ready, running games and departures.
 * CheckGameStateChanged then reports the phase if it has changed. Separately, a return to the
 * voice room repeats the full report for the player concerned.
 */
using DefProto;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Client;

/// <summary>Reports events in the lobby to the host app, the program that the game runs in.</summary>
public sealed partial class FormTeamDataManager
{
    private static GameRoomManager Room => PlatformCompatManager.Instance.gameRoomManager;

    public void RegisterEvent()
    {
        // Remove the old listener first. Otherwise, events would be handled twice.
        EventDispatcher.RemoveListenersOf(this);
        EventDispatcher.Instance.AddListener<SCHouseClientBroadcast>(EventType.GameHousePlayerRejoinedVoiceRoom, OnPlayerRejoinedVoiceRoom);
    }

    /// <summary>If the player has returned to the voice room, tells the other players and the host app.</summary>
    public void FennikVoiceRoomStateChange(bool hasJoined)
    {
        if (!hasJoined) return;
        // Telling the other players needs the game service, but the host app is informed below
        // even without it.
        if (!GameService.CheckNull()) GameService.Instance.PlayerRejoinedVoiceRoom(DataManager.Instance.uid, true);
        if (m_HouseGameUpdateData is { } data && GetPlayerDataByAccount(HostAppInfo.Instance.account) is { } self)
            ReportPlayerToHostApp(self, data.GameData);
    }

    public void OnPlayerRejoinedVoiceRoom(SCHouseClientBroadcast? broadcast)
    {
        // The player's own return is skipped, because FennikVoiceRoomStateChange already reports
        // it.
        if (broadcast is not { InRoom: true } || m_HouseGameUpdateData is not { } data || broadcast.PlayerId == DataManager.Instance.uid)
            return;
        foreach (var player in data.Players)
            if (player.User?.Uid == broadcast.PlayerId) ReportPlayerToHostApp(player, data.GameData);
    }

    /// <summary>
    /// Without a game the result is "0", not an empty text.
    /// </summary>
    private static string FormatRoundUid(HouseGame? game) => (game?.Uid ?? 0).ToString();

    private static void ReportPlayerToHostApp(HouseGamePlayer player, HouseGame? game)
    {
        var account = player.User?.Account ?? "";
        // The calls follow the player's course: join, then ready or not ready, then start if a
        // game is running.
        Room.JoinTeam(account);
        if (player.IsReady) Room.ReadyGame(account);
        else Room.UnReadyGame(account);
        if (game?.Phase == Phase.Gaming) Room.StartGame(account, FormatRoundUid(game));
    }

    private void InformFennik(SCHouseGameUpdate data)
    {
        var own = HostAppInfo.Instance.account;
        // No earlier update exists, for example after OnClear, so there is nothing to compare with
        // and everything is reported.
        if (m_HouseGameUpdateData is not { } last)
        {
            foreach (var player in data.Players) ReportPlayerToHostApp(player, data.GameData);
            // If the player isn't in the lobby, the host app is told that the player's game has
            // ended.
            if (!data.Players.Any(player => player.User?.Account == own)) Room.EndGame(own, FormatRoundUid(data.GameData));
            CheckGameStateChanged(data, isInit: true);
            return;
        }
        foreach (var player in data.Players)
        {
            var account = player.User?.Account ?? "";
            // Players are matched by account, and a missing account counts as empty text on the
            // new side.
            var before = last.Players.FirstOrDefault(known => known.User?.Account == account);
            if (before is null) Room.JoinTeam(account);
            else if (!before.IsReady && player.IsReady) Room.ReadyGame(account);
            // Sent for each player with every update during the game, not only when the phase
            // changes.
            if (data.GameData?.Phase == Phase.Gaming) Room.StartGame(account, FormatRoundUid(data.GameData));
        }
        // Players in the previous update whose account no longer occurs in the new one have left.
        foreach (var gone in last.Players.Where(known => !data.Players.Any(player => player.User?.Account == known.User?.Account)))
            Room.LeaveTeam(gone.User?.Account ?? "");
        if (last.GameData?.Phase != data.GameData?.Phase) CheckGameStateChanged(data, isInit: false);
    }

    private void CheckGameStateChanged(SCHouseGameUpdate data, bool isInit)
    {
        switch (data.GameData?.Phase)
        {
            case Phase.Settlement:
                Room.GameStateChange((int)Phase.Settlement);
                var own = HostAppInfo.Instance.account;
                // If the player isn't in the list, an empty entry stands in, so the settlement is
                // still reported, with default values such as rank 0.
                var self = data.Players.FirstOrDefault(player => player.User?.Account == own) ?? new HouseGamePlayer();
                Room.GameSettle(
                    FormatRoundUid(data.GameData), own, self.Rank, self.Award, self.Score, self.IsEscaped == 1, self.KillerId,
                    self.IsAi == 1);
                break;
            case Phase.Gaming:
                // Set only when a game begins, so it keeps the round's uid through the settlement
                // and afterwards.
                GameUid = data.GameData.Uid;
                Room.GameStateChange((int)Phase.Gaming);
                break;
            case Phase.Ready:
                Room.GameStateChange(0);
                // Only the step from Settlement to Ready ends a round. From Matching to Ready, for
                // example, the host app gets the state change alone.
                if (isInit || m_HouseGameUpdateData?.GameData?.Phase != Phase.Settlement) break;
                // Goes through the previous update, so players who left together with the phase
                // change are included, and the uid is that of the finished round.
                foreach (var player in m_HouseGameUpdateData.Players)
                {
                    Room.EndGame(player.User?.Account ?? "", FormatRoundUid(m_HouseGameUpdateData.GameData));
                    Room.UnReadyGame(player.User?.Account ?? "");
                }
                break;
        }
    }
}
