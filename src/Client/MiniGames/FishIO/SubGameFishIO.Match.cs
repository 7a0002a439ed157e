/*
 * Drives a match from the phase in each info push. OnFishIOInfoPush compares the new phase with
 * the previous one, so BeginMatch and EndMatch run on a change and not on every push. BeginMatch
 * chooses whom the camera follows and clears the arena; EndMatch schedules the result window and
 * then the gift offer. Rank pushes fill rankDict separately, until the next match empties it.
 * Player lookups search GameData, so they find nobody before the first push.
 */
using DefProto;
using Contestant = DefProto.FishIO.Types.Player;
using Phase = DefProto.FishIO.Types.Phase;

namespace Client;

/// <summary>Starts and ends matches in the fish arena, and keeps track of their players.</summary>
public sealed partial class SubGameFishIO
{
    private const int SettleDelay = 2000;
    /// <summary>
    /// Has to be longer than SettleDelay, because ShowGiftOffer needs the result window that is
    /// opened then.
    /// </summary>
    private const int GiftDelay = 4000;
    /// <summary>
    /// Rank 3 still opens the window for a win, and rank 4 opens the one for a loss.
    /// </summary>
    private const int WinningRanks = 3;

    private readonly Dictionary<long, int> rankDict = [];
    private UIFishIOSettle? settleWindow;
    /// <summary>
    /// UID of the player whose fish the camera follows. Welcome compares it with each new fish, so
    /// the camera also finds the player's next fish after a death.
    /// </summary>
    private long currentFollowUid;

    public override bool HasGiftOffer =>
        GetPlayerDataByUid(OwnUid)?.Gift is not null && GetPartnerData() is { } partner
            && SubGameManager.Instance.IsPlayerOnline(partner.Uid);

    /// <summary>The players who came from the same lobby as this client. Spectators can watch only these players.</summary>
    private IEnumerable<Contestant> LobbyPlayers =>
        GameData?.Players.Values.Where(player => player.HouseId == HostAppInfo.Instance.HouseId) ?? [];

    public Contestant? GetPlayerDataByUid(long uid) => GameData?.Players.Values.FirstOrDefault(player => player.Uid == uid);

    public Contestant? GetTeammate(long playerUid)
    {
        var team = GetPlayerDataByUid(playerUid)?.TeamId ?? 0;
        return GameData?.Players.Values.FirstOrDefault(player => player.TeamId == team && player.Uid != playerUid);
    }

    public Contestant? GetPartnerData() => GetTeammate(OwnUid);

    /// <summary>Returns the rank of a player's team, starting at 1, or 0 before the team has scored.</summary>
    public int GetPlayerRank(long playerUid) => rankDict.GetValueOrDefault(playerUid);

    /// <summary>Lets a spectator watch the next player from their lobby.</summary>
    public void ChangeFollowUid()
    {
        var watched = LobbyPlayers.ToList();
        // If the watched player has left, the index is -1 and the first player is next.
        var current = watched.FindIndex(player => player.Uid == currentFollowUid);
        // The modulo wraps around: with 3 players, index 2 leads to (2 + 1) % 3 = 0. The count
        // check avoids a division by zero and keeps the old UID if the list is empty.
        if (watched.Count > 0) currentFollowUid = watched[(current + 1) % watched.Count].Uid;
        if (FishDict.Values.FirstOrDefault(fish => fish.fishData.PlayerId == currentFollowUid) is { } followed)
            cameraFollower?.reference = followed.Object;
    }

    private void OnFishIOInfoPush(SCFishIOInfoPush? data)
    {
        if (data is null) return;
        // Has to be read before GameData is replaced, or no change of phase would be seen.
        var previous = GameData?.Phase;
        GameData = data;
        IsSpector = true;
        if (GetPlayerDataByUid(OwnUid) is { } self)
        {
            if (self.IsHost != IsHost)
            {
                // Listeners get the new value as the argument, since IsHost still holds the old
                // one during this event.
                EventDispatcher.Instance.DispatchEvent(EventType.FishIOHostChange, self.IsHost);
                IsHost = self.IsHost;
            }
            IsSpector = false;
        }
        // Also true for the first push of a client that joins a running match, as previous is then
        // null.
        if (data.Phase == Phase.Running && previous != Phase.Running) BeginMatch(data);
        else if (data.Phase == Phase.Settle && previous == Phase.Running) EndMatch(data);
        // The player has arrived after the end of the match, so return them to the lobby.
        else if (data.Phase == Phase.Settle && previous is null or Phase.Init) App.QuitToGameEntry();
        else if (IsGaming && IsSpector && GetPlayerDataByUid(currentFollowUid) is null) ChangeFollowUid();
    }

    private void BeginMatch(SCFishIOInfoPush data)
    {
        (GameWidth, GameHeight) = (data.MapWidth, data.MapHeight);
        currentFollowUid = !IsSpector ? OwnUid : LobbyPlayers.FirstOrDefault()?.Uid ?? currentFollowUid;
        MainUI?.SetWatchingState(IsSpector);
        MainUI?.SetWatingState(false);
        MainUI?.SetChangeFollowFishBtnState(IsSpector);
        cameraFollower?.SetGameInfo(GameWidth, GameHeight);
        ClearGame();
        rankDict.Clear();
        FormTeamDataManager.Instance.TrackPointGameStart();
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOGameStart);
    }

    private void EndMatch(SCFishIOInfoPush data)
    {
        var rankedUid = !IsSpector ? OwnUid : LobbyPlayers.FirstOrDefault()?.Uid ?? OwnUid;
        // The position in Ranks gives the rank: a team at index 2 has rank 3.
        var rank = data.Ranks.Index().FirstOrDefault(team => team.Item.PlayerIds.Contains(rankedUid), (Index: -2, Item: null!)).Index + 1;
        var hasWon = rank <= WinningRanks;
        After(SettleDelay, () =>
        {
            // A newer push may have replaced GameData during the delay, for example because the
            // next match has begun, and the old result must not appear then.
            if (GameData != data) return;
            if (!IsSpector)
            {
                FormTeamDataManager.Instance.TrackPointGameResult(
                    hasWon ? FormTeamDataManager.ResultEnum.Win : FormTeamDataManager.ResultEnum.Lost, rank);
            }
            MainUI?.GameOverTipGo?.IsActive = false;
            UIManager.Instance.OpenPopWindow(
                hasWon ? UIDef.SubGameFishIOSettleWin : UIDef.SubGameFishIOSettleLose, window => settleWindow = window as UIFishIOSettle);
        });
        After(GiftDelay, () => ShowGiftOffer(data));
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOGameOver);
    }

    /// <summary>Offers the player a gift for their teammate, unless they have already closed the result.</summary>
    private void ShowGiftOffer(SCFishIOInfoPush data)
    {
        // settleWindow still refers to the window after it has been closed, so a null check alone
        // wouldn't be enough.
        if (GameData != data || settleWindow is not { IsAlive: true, m_IsClose: false }) return;
        if (HasGiftOffer)
            UIManager.Instance.ShowSubPopWindow(UIDef.SubGameFishIOGiftPop, args: new UIFishIOGift.Arg
            {
                playerInfo = GetPartnerData()!,
                giftInfo = GetPlayerDataByUid(OwnUid)?.Gift
            });
    }

    private void OnGameAgainPush(SCFishIOAgainPush? data)
    {
        if (data is null) return;
        // A HouseId of -1 sends the client back whatever its own lobby is.
        if (data.HouseId == -1 || data.HouseId == HostAppInfo.Instance.HouseId) SubGameManager.Instance.ReturnToLobby();
        else if (data.SelectedUids.Contains(OwnUid) && settleWindow is { IsAlive: true, m_IsClose: false }) settleWindow.Close();
    }

    private void OnRankDataPush(SCFishIORankPush? data)
    {
        foreach (var (index, team) in (data?.Ranks ?? []).Index())
        {
            // A skipped team still counts for the positions after it, and its players keep any
            // rank they had.
            if (team.Score < 1) continue;
            foreach (var uid in team.PlayerIds)
            {
                // Only a changed rank raises an event. If a team moves from index 1 to index 0,
                // the stored 2 differs from 0 + 1, so its players get rank 1.
                if (rankDict.GetValueOrDefault(uid) == index + 1) continue;
                rankDict[uid] = index + 1;
                EventDispatcher.Instance.DispatchEvent(EventType.FishIORankChange, uid, index + 1);
            }
        }
    }
}
