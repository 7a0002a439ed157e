using DefProto;
using GameType = DefProto.Game.Types.Type;
using RunnerColor = DefProto.Color;

namespace Client;

/// <summary>The current parkour race, as last reported by the server.</summary>
public sealed partial class ParkourDataManager : Singleton<ParkourDataManager>, IOnClear, IStartsWithWorld
{
    /// <summary>The maximum number of messages to keep for pieces of the course that haven't been created yet.</summary>
    private const int MaxWaitingMessages = 100;

    private readonly Dictionary<long, string> TeamVoiceChannelsDic = [];
    private readonly Dictionary<long, RunnerColor> PlayerColorDic = [];

    public enum ParkourGameState
    {
        Idle = 0,
        Running = 1,
        Finished = 2,
    }

    /// <summary>The ID of the winning team, or 0 until a team has won.</summary>
    public long WinTeamId { get; private set; }

    public ParkourGameState CurrentGameState { get; private set; }

    /// <summary>The server time at which the race begins, in milliseconds.</summary>
    public long RealStartGameTimestamp { get; private set; }

    public long GameID { get; private set; }

    public long SceneID { get; private set; }

    /// <summary>The uid of the player who has given up, or 0.</summary>
    public long SurrenderPlayerID { get; private set; }

    public string SelfTeamVoiceChannel { get; private set; } = "";

    public string CommonVoiceChannel { get; private set; } = "";

    /// <summary>
    /// The server's last report of a team reaching the finish. It also lists the gifts that the player can buy for their teammate.
    /// </summary>
    public SCParkourFinishPush? ParkourFinishData { get; private set; }

    public RunnerColor SelfPlayerColor { get; private set; }

    public List<long> AllTeamIDs { get; } = [];

    public HashSet<long> FinishTeams { get; } = [];

    /// <summary>The race time of each team in milliseconds, by the team's ID.</summary>
    public Dictionary<long, long> FinishTeamsTime { get; } = [];

    public List<int> ChunkIds { get; } = [];

    /// <summary>The numbers of the checkpoints that the player has reached, the newest first.</summary>
    public List<int> ActiveMachineID { get; } = [];

    /// <summary>Messages about pieces of the course. Each piece removes the messages that it has processed.</summary>
    public List<MachineData> MachineSyncInfos { get; } = [];

    public bool ReceivedActiveMachine { get; private set; }

    public GameType MatchLoginState { get; private set; }

    /// <summary>The server time at which the race begins, in milliseconds. It is used only for players from the game's own lobby.</summary>
    public long FennikBeginTimeStamp { get; set; }

    public bool IsFennikRestart { get; private set; }

    public bool HasGameRunning => CurrentGameState == ParkourGameState.Running;

    public bool HasAnySurrender => SurrenderPlayerID != 0;

    public long SelfTeamID => Group.SelfTeamID;

    public long OtherTeamID => AllTeamIDs.Find(id => id != SelfTeamID);

    public bool SelfTeamFinished => FinishTeams.Contains(SelfTeamID);

    public bool HasGoddessBuff => GameManager.Instance.selfPlayer is { HasGoddessBuff: true };

    private static MatchGroupController Group => MatchGroupController.Instance;

    private static MainUI? Screen => GameManager.Instance.mainUI;

    /// <summary>Returns whether the players came from the game's own lobby, and not from the park.</summary>
    public bool IsFennikLogin() => MatchLoginState is GameType.ParkourFennikSolo or GameType.ParkourFennikOppose;

    public void Init() { }

    public void OnClear() { }

    public void SetMatchLoginState(GameType type) => MatchLoginState = type;

    public RunnerColor GetPlayerColor(long playerUid) => PlayerColorDic.GetValueOrDefault(playerUid);

    public Dictionary<long, RunnerColor> GetAllPlayerColor() => new(PlayerColorDic);

    public string GetTeamVoiceChannelByTeamID(long teamId) => TeamVoiceChannelsDic.GetValueOrDefault(teamId) ?? "";

    public string ChunksToString() => $"[{string.Join(",", ChunkIds)}]";

    /// <param name="isLogin">Whether the player has just logged in and is returning to a race in progress.</param>
    public void OnMatchEnterPush(SCMatchEnterPush push, bool isLogin)
    {
        ClearGameState();
        if (IsFennikLogin())
        {
            ResetFennikState();
            Screen?.SetParkourRestartObjState(false);
            Screen?.SetParkourEndGiftObjState(false);
        }
        (RealStartGameTimestamp, SceneID, GameID, CommonVoiceChannel) =
            (push.BeginTimestamp, push.SceneId, push.GameId, push.CommonChannel);
        foreach (var (uid, color) in push.UserColor) PlayerColorDic[uid] = color;
        SelfPlayerColor = GetPlayerColor(DataManager.Instance.uid);
        foreach (var (team, channel) in push.TeamChannel)
        {
            TeamVoiceChannelsDic[team] = channel;
            AllTeamIDs.Add(team);
        }
        SelfTeamVoiceChannel = GetTeamVoiceChannelByTeamID(SelfTeamID);
        ChunkIds.AddRange(push.ZoneId);
        CurrentGameState = ParkourGameState.Running;
        if (IsFennikLogin())
        {
            IsFennikRestart = push.IsRenew;
            ReportTeammateToHostApp();
        }
        else if (isLogin)
        {
            GameManager.Instance.EnterScene(SceneType.ParkourScene, SceneID, null);
        }
        else
        {
            GameManager.Instance.SwitchScene(SceneType.ParkourScene, SceneID, null);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.ParkourGameStart, push);
        if (!Group.IsOfflineRestore) ReportRaceStart();
    }

    /// <summary>Tells the host app, the program that the game runs in, who the player's teammate is.</summary>
    public void ReportTeammateToHostApp()
    {
        var mate = Group.GetOtherPlayerId();
        if (!IsFennikLogin() || HostAppInfo.Instance.CurrentStartupType != StartupType.GameRoom || mate == 0) return;
        foreach (var player in FormTeamDataManager.Instance.GetHouseGameData()?.Players ?? [])
            if (player.User?.Uid == mate) PlatformCompatManager.Instance.gameRoomManager.TeamMember([player.User.Account]);
    }

    public void UpdateMachineState(SCMachineStatePush? push)
    {
        if (push is not null)
        {
            ActiveMachineID.Clear();
            ActiveMachineID.AddRange(push.ActiveMachineId);
            ReceivedActiveMachine = true;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.ParkourMachineUpdate, push);
    }

    public void UpdateMachineSync(SCMachineSyncPush? push)
    {
        if (push is not { List.Count: > 0 }) return;
        // Show the existing pieces only the new messages. Keep the older ones for pieces that are created later.
        var waiting = MachineSyncInfos.TakeLast(MaxWaitingMessages).ToArray();
        MachineSyncInfos.Clear();
        MachineSyncInfos.AddRange(push.List);
        EventDispatcher.Instance.DispatchEvent(EventType.ParkourMachineSync);
        MachineSyncInfos.InsertRange(0, waiting);
    }

    /// <summary>Stores the player's checkpoints on the server.</summary>
    public void UploadMachineState(IEnumerable<int> checkpointIds)
    {
        ActiveMachineID.Clear();
        ActiveMachineID.AddRange(checkpointIds);
        GameService.Instance.ParkourMachineAction(ActiveMachineID);
    }

    private void ClearGameState()
    {
        WinTeamId = SceneID = SurrenderPlayerID = 0;
        SelfTeamVoiceChannel = CommonVoiceChannel = "";
        TeamVoiceChannelsDic.Clear();
        PlayerColorDic.Clear();
        ChunkIds.Clear();
        ActiveMachineID.Clear();
        AllTeamIDs.Clear();
        FinishTeams.Clear();
        FinishTeamsTime.Clear();
        // Messages about the last course don't apply to the new one.
        MachineSyncInfos.Clear();
        CurrentGameState = ParkourGameState.Idle;
        ReceivedActiveMachine = IsShowBlindBoxTip = false;
        SelfPlayerColor = RunnerColor.Cidle;
    }

    private void ReportRaceStart() => TrackPointManager.TrackPoint(TrackPointManager.EVENT_PARK_PLAY, new Dictionary<string, string>
    {
        ["game_type"] = Group.CurrentType switch
        {
            GameType.ParkourLocal => "park_ParkourLocal",
            GameType.ParkourFree => "park_ParkourMatch",
            _ => "",
        },
        ["together_uid"] = Group.GetOtherPlayerId().ToString(),
        ["start_uid"] = Group.GroupOwnerUid.ToString(),
        ["zone_id"] = ChunksToString(),
        ["cost"] = "0",
        ["room_id"] = SelfTeamVoiceChannel,
    });
}
