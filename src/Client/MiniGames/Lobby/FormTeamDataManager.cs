using DefProto;

namespace Client;

/// <summary>The lobby of a mini-game, as last reported by the server, and the player's own part in it.</summary>
public sealed partial class FormTeamDataManager : Singleton<FormTeamDataManager>, IOnClear
{
    private SCHouseGameUpdate? m_HouseGameUpdateData;

    /// <summary>The uid of the round that the player has just left. The player isn't told about others who leave it later.</summary>
    private long leftRound;

    /// <summary>The lobby's data is kept when a game ends, because the lobby window needs it again.</summary>
    public override bool HandleBySelf => true;

    /// <summary>The uid of the current round, or of the last one.</summary>
    public long GameUid { get; set; }

    public bool SelfIsMaster { get; set; }

    public bool SelfIsInTeam { get; set; }

    /// <summary>Whether the player is ready. Despite its name, this applies to all mini-games.</summary>
    public bool ParkourIsReady { get; set; }

    public bool IsInGame { get; set; }

    public bool IsSettlement { get; set; }

    /// <summary>Whether the lobby is looking for opponents. Players can't take or leave seats during the search.</summary>
    public bool IsSearching => m_HouseGameUpdateData?.GameData?.Phase == HouseGame.Types.Phase.Matching;

    /// <summary>The ID of the current season in ranked mode.</summary>
    public int QualifyingId { get; set; }

    public SCRoomQualifyingGamePush? QualifyingGameData { get; set; }

    /// <summary>
    /// Ranked matches in which the player reached a higher grade. Each one is removed after the player has seen the announcement.
    /// </summary>
    public Queue<SCRoomQualifyingGamePush> Promotions { get; } = new();

    /// <summary>The uid of the game scene that the player entered last. The lobby doesn't send the player there again.</summary>
    public long EnteredSceneUid { get; set; }

    public long PartnerUid => GetPartner()?.User.Uid ?? 0;

    private IEnumerable<HouseGamePlayer> Players => m_HouseGameUpdateData?.Players ?? [];

    public SCHouseGameUpdate? GetHouseGameData() => m_HouseGameUpdateData;

    public HouseGamePlayer? GetPlayerDataByUid(long uid) => Players.FirstOrDefault(player => player.User?.Uid == uid);

    public HouseGamePlayer? GetPlayerDataByAccount(string account) => Players.FirstOrDefault(player => player.User?.Account == account);

    public long GetMasterId() => Players.FirstOrDefault(player => player.IsMaster)?.User?.Uid ?? 0;

    public HouseGamePlayer? GetSelf() => GetPlayerDataByUid(DataManager.Instance.uid);

    /// <summary>
    /// Returns the other player in a lobby for two, or the player's teammate in a lobby for four. Otherwise, returns null.
    /// </summary>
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

    /// <summary>Returns the other players in the lobby, except the one that <see cref="GetPartner"/> returns.</summary>
    public List<HouseGamePlayer> GetOthers()
    {
        if (GetSelf() is not { } self) return [];
        var partner = PartnerUid;
        return [.. Players.Where(player => player.User?.Uid is var uid && uid != self.User.Uid && uid != partner)];
    }

    public int GetPlayerCount() => Players.Count();

    public HouseGame.Types.ModeType GetMatchType() => m_HouseGameUpdateData?.GameData?.ModeType ?? HouseGame.Types.ModeType.MtIdle;

    /// <summary>Replaces the lobby's data with an update from the server.</summary>
    public void SetSCHouseGameUpdate(SCHouseGameUpdate? data)
    {
        if (data is null) return;
        if ((IsInGame || IsSettlement) && data.GameData?.Uid is var uid && uid == m_HouseGameUpdateData?.GameData?.Uid && uid != leftRound)
            ShowWhoLeft(data);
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

    internal void MarkCurrentRoundAsLeft() => leftRound = m_HouseGameUpdateData?.GameData?.Uid ?? 0;

    /// <summary>Shows the names of players who have left during the round or its result.</summary>
    private void ShowWhoLeft(SCHouseGameUpdate update)
    {
        var present = update.Players.Select(player => player.User.Uid).Append(DataManager.Instance.uid).ToHashSet();
        foreach (var gone in Players.Where(player => player.IsAi == 0 && !present.Contains(player.User.Uid)))
            Util.ShowFlyText($"{gone.User.Nickname}离开了游戏", 3);
    }

    /// <summary>Starts the game, unless a player in the lobby isn't ready yet.</summary>
    public void StartGame(bool isRankedGame)
    {
        if (isRankedGame) TranckPointMatchStart();
        if (m_HouseGameUpdateData is not { } data) return;
        if (data.Players.Any(player => !player.IsReady))
        {
            GameLoader.Instance?.ShowTip("当前房间中有人没有准备");
            return;
        }
        GameService.Instance.OnCSHouseGameStart(null, RefusalTexts.ShowLobbyRefusal);
    }

    public string GetDanStrById(int gradeId) =>
        TableManager.Instance.GetQualifying_DanRewards(row => row.ID == gradeId) is { } row ? $"{row.DanName}{row.StarNum}" : "";

    public string GetDanStr(int gradeId) => GetDanStrById(gradeId) is { Length: > 0 } name ? name : "无段位";

    public void OnClear()
    {
        m_HouseGameUpdateData = null;
        QualifyingGameData = null;
        Promotions.Clear();
        m_HeadIconDic.Clear();
    }
}
