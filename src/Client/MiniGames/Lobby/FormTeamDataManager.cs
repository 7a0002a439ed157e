using DefProto;

namespace Client;

/// <summary>The lobby of a mini-game as the server last told of it, and what that means for the player.</summary>
public sealed partial class FormTeamDataManager : Singleton<FormTeamDataManager>, IOnClear
{
    private SCHouseGameUpdate? m_HouseGameUpdateData;

    /// <summary>The round that the player has gone home from. Who else does is on the way to the same lobby.</summary>
    private long leftRound;

    /// <summary>The lobby must still be known when a game ends and its window comes back.</summary>
    public override bool HandleBySelf => true;

    /// <summary>The round that is or was played last.</summary>
    public long GameUid { get; set; }

    public bool SelfIsMaster { get; set; }

    public bool SelfIsInTeam { get; set; }

    /// <summary>The player is ready, in every game's lobby.</summary>
    public bool ParkourIsReady { get; set; }

    public bool IsInGame { get; set; }

    public bool IsSettlement { get; set; }

    /// <summary>The lobby looks for opponents; nobody sits down or gets up meanwhile.</summary>
    public bool IsSearching => m_HouseGameUpdateData?.GameData?.Phase == HouseGame.Types.Phase.Matching;

    /// <summary>The ranked season.</summary>
    public int QualifyingId { get; set; }

    public SCRoomQualifyingGamePush? QualifyingGameData { get; set; }

    /// <summary>The matches that have led to a higher grade of which the player has not read yet.</summary>
    public Queue<SCRoomQualifyingGamePush> Promotions { get; } = new();

    /// <summary>The game's scene that the player was in last: nobody is sent back into a round that they have left.</summary>
    public long EnteredSceneUid { get; set; }

    public long PartnerUid => GetPartner()?.User.Uid ?? 0;

    private IEnumerable<HouseGamePlayer> Players => m_HouseGameUpdateData?.Players ?? [];

    public SCHouseGameUpdate? GetHouseGameData() => m_HouseGameUpdateData;

    public HouseGamePlayer? GetPlayerDataByUid(long uid) => Players.FirstOrDefault(player => player.User?.Uid == uid);

    public HouseGamePlayer? GetPlayerDataByAccount(string account) => Players.FirstOrDefault(player => player.User?.Account == account);

    public long GetMasterId() => Players.FirstOrDefault(player => player.IsMaster)?.User?.Uid ?? 0;

    public HouseGamePlayer? GetSelf() => GetPlayerDataByUid(DataManager.Instance.uid);

    /// <summary>Who plays on the player's side: the other of two, or who sits across of four.</summary>
    public HouseGamePlayer? GetPartner()
    {
        if (GetSelf() is not { } self) return null;
        return m_HouseGameUpdateData?.GameData?.SlotNum switch
        {
            2 => Players.FirstOrDefault(player => player.User?.Uid != self.User.Uid),
            4 when self.SlotId is >= 0 and < 4 => Players.FirstOrDefault(player => player.SlotId == (self.SlotId + 2) % 4),
            _ => null,
        };
    }

    /// <summary>Who plays against the player: everybody but themselves and their partner.</summary>
    public List<HouseGamePlayer> GetOthers()
    {
        if (GetSelf() is not { } self) return [];
        var partner = PartnerUid;
        return [.. Players.Where(player => player.User?.Uid is var uid && uid != self.User.Uid && uid != partner)];
    }

    public int GetPlayerCount() => Players.Count();

    public HouseGame.Types.ModeType GetMatchType() => m_HouseGameUpdateData?.GameData?.ModeType ?? HouseGame.Types.ModeType.MtIdle;

    /// <summary>Takes what the server tells; it replaces all that was known.</summary>
    public void SetSCHouseGameUpdate(SCHouseGameUpdate? data)
    {
        if (data is null) return;
        if ((IsInGame || IsSettlement) && data.GameData?.Uid is var uid && uid == m_HouseGameUpdateData?.GameData?.Uid && uid != leftRound)
            TellWhoLeft(data);
        SelfIsMaster = SelfIsInTeam = false;
        InformFennik(data);
        m_HouseGameUpdateData = data;
        if (SubGameManager.RealGameType == SubGameType.Billiard && data.GameData is { } billiards)
            billiards.SlotNum = billiards.BilliardSlotNum;
        ParkourIsReady = false;
        IsInGame = data.GameData?.Phase == HouseGame.Types.Phase.Gaming;
        IsSettlement = data.GameData?.Phase == HouseGame.Types.Phase.Settlement;
        foreach (var self in data.Players.Where(player => player.User?.Account == HostAppInfo.Instance.account))
        {
            SelfIsMaster |= self.IsMaster;
            SelfIsInTeam = true;
            ParkourIsReady = self.IsReady;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.FormTeamDataUpdate);
    }

    internal void LeaveRound() => leftRound = m_HouseGameUpdateData?.GameData?.Uid ?? 0;

    /// <summary>Players who leave a round, or after it, are missed.</summary>
    private void TellWhoLeft(SCHouseGameUpdate data)
    {
        var present = data.Players.Select(player => player.User.Uid).Append(DataManager.Instance.uid).ToHashSet();
        foreach (var gone in Players.Where(player => player.IsAi == 0 && !present.Contains(player.User.Uid)))
            Util.ShowFlyText($"{gone.User.Nickname}离开了游戏", 3);
    }

    /// <summary>The owner of the lobby wants to begin.</summary>
    public void StartGame(bool isRank)
    {
        if (isRank) TranckPointMatchStart();
        if (m_HouseGameUpdateData is not { } data) return;
        if (data.Players.Any(player => !player.IsReady))
        {
            GameLoader.Instance?.ShowTip("当前房间中有人没有准备");
            return;
        }
        GameService.Instance.OnCSHouseGameStart(null, RefusalTexts.TellOfLobby);
    }

    public string GetDanStrById(int danId) =>
        TableManager.Instance.GetQualifying_DanRewards(row => row.ID == danId) is { } row ? $"{row.DanName}{row.StarNum}" : "";

    public string GetDanStr(int dan) => GetDanStrById(dan) is { Length: > 0 } name ? name : "无段位";

    public void OnClear()
    {
        m_HouseGameUpdateData = null;
        QualifyingGameData = null;
        Promotions.Clear();
        m_HeadIconDic.Clear();
    }
}
