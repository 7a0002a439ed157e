using DefProto;
using Contestant = DefProto.FishIO.Types.Player;
using Phase = DefProto.FishIO.Types.Phase;

namespace Client;

/// <summary>How a match begins and ends, and who takes part in it.</summary>
public sealed partial class SubGameFishIO
{
    private const int SettleDelay = 2000;
    private const int GiftDelay = 4000;
    private const int WinningRanks = 3;

    private readonly Dictionary<long, int> rankDict = [];
    private UIFishIOSettle? settleWindow;
    private long currentFollowUid;

    public override bool HasGiftOffer =>
        GetPlayerDataByUid(OwnUid)?.Gift is not null && GetPartnerData() is { } partner
            && SubGameManager.Instance.IsPlayerOnline(partner.Uid);

    /// <summary>Those whom a watcher came to see.</summary>
    private IEnumerable<Contestant> Watched =>
        GameData?.Players.Values.Where(player => player.HouseId == HostAppInfo.Instance.HouseId) ?? [];

    public Contestant? GetPlayerDataByUid(long uid) => GameData?.Players.Values.FirstOrDefault(player => player.Uid == uid);

    public Contestant? GetTeammate(long uid)
    {
        var team = GetPlayerDataByUid(uid)?.TeamId ?? 0;
        return GameData?.Players.Values.FirstOrDefault(player => player.TeamId == team && player.Uid != uid);
    }

    public Contestant? GetPartnerData() => GetTeammate(OwnUid);

    /// <summary>The place of a player's team, 1 for the best; 0 before it has won anything.</summary>
    public int GetPlayerRank(long uid) => rankDict.GetValueOrDefault(uid);

    /// <summary>Lets a watcher see the next one of those whom they came to see.</summary>
    public void ChangeFollowUid()
    {
        var watched = Watched.ToList();
        // After one who has left comes the first.
        var current = watched.FindIndex(player => player.Uid == currentFollowUid);
        if (watched.Count > 0) currentFollowUid = watched[(current + 1) % watched.Count].Uid;
        if (FishDict.Values.FirstOrDefault(fish => fish.fishData.PlayerId == currentFollowUid) is { } followed)
            cameraFollower?.reference = followed.Object;
    }

    private void OnFishIOInfoPush(SCFishIOInfoPush? data)
    {
        if (data is null) return;
        var previous = GameData?.Phase;
        GameData = data;
        IsSpector = true;
        if (GetPlayerDataByUid(OwnUid) is { } self)
        {
            if (self.IsHost != IsHost)
            {
                EventDispatcher.Instance.DispatchEvent(EventType.FishIOHostChange, self.IsHost);
                IsHost = self.IsHost;
            }
            IsSpector = false;
        }
        if (data.Phase == Phase.Running && previous != Phase.Running) BeginMatch(data);
        else if (data.Phase == Phase.Settle && previous == Phase.Running) EndMatch(data);
        // Whoever comes too late for this match goes back.
        else if (data.Phase == Phase.Settle && previous is null or Phase.Init) App.QuitToGameEntry();
        else if (IsGaming && IsSpector && GetPlayerDataByUid(currentFollowUid) is null) ChangeFollowUid();
    }

    private void BeginMatch(SCFishIOInfoPush data)
    {
        (GameWidth, GameHeight) = (data.MapWidth, data.MapHeight);
        currentFollowUid = !IsSpector ? OwnUid : Watched.FirstOrDefault()?.Uid ?? currentFollowUid;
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
        var judged = !IsSpector ? OwnUid : Watched.FirstOrDefault()?.Uid ?? OwnUid;
        var rank = data.Ranks.Index().FirstOrDefault(team => team.Item.PlayerIds.Contains(judged), (Index: -2, Item: null!)).Index + 1;
        var hasWon = rank <= WinningRanks;
        After(SettleDelay, () =>
        {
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
        After(GiftDelay, () => OfferGift(data));
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOGameOver);
    }

    /// <summary>Not any more when the player has chosen what comes next.</summary>
    private void OfferGift(SCFishIOInfoPush data)
    {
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
        if (data.HouseId == -1 || data.HouseId == HostAppInfo.Instance.HouseId) SubGameManager.Instance.GoHome();
        else if (data.SelectedUids.Contains(OwnUid) && settleWindow is { IsAlive: true, m_IsClose: false }) settleWindow.Close();
    }

    private void OnRankDataPush(SCFishIORankPush? data)
    {
        foreach (var (index, team) in (data?.Ranks ?? []).Index())
        {
            if (team.Score < 1) continue;
            foreach (var uid in team.PlayerIds)
            {
                if (rankDict.GetValueOrDefault(uid) == index + 1) continue;
                rankDict[uid] = index + 1;
                EventDispatcher.Instance.DispatchEvent(EventType.FishIORankChange, uid, index + 1);
            }
        }
    }
}
