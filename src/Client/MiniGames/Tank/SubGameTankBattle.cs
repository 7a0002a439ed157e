using DefProto;
using Phase = DefProto.TankBattle.Types.Phase;
using PlayerInfo = DefProto.TankBattle.Types.Player;
using Result = DefProto.TankBattle.Types.Result;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Client;

/// <summary>
/// A mini-game in which two players defend their base against enemy tanks. Each client moves its own player's tank, and one of them also
/// moves the enemies.
/// </summary>
[MiniGame(SubGameType.Tank)]
public sealed partial class SubGameTankBattle : SubGameBase
{
    internal const string Folder = "Assets/Art_MiniGame/Content/Tank/";

    /// <summary>Milliseconds between the end of a level and its result, so that the last bullets can still land.</summary>
    private const int SettleDelay = 1500;

    /// <summary>Whether this client moves the enemies.</summary>
    public bool IsHost { get; private set; }

    public bool IsSpector { get; private set; }

    /// <summary>Whether the level is over, but tanks and bullets still move for a moment.</summary>
    public bool IsSpecialSettleTime { get; private set; }

    public SubGamePlayerTank? SelfTank { get; private set; }

    public long SelfTankID { get; private set; }

    public UITankMain? uITankMain { get; private set; }

    /// <summary>The state of the battle, as last reported by the server.</summary>
    public SCTankBattleInfoPush? GameData { get; private set; }

    /// <summary>The types of tanks in this level, with the points for destroying them.</summary>
    public List<Tank> AllTanks { get; private set; } = [];

    public bool IsGaming => GameData is { Phase: Phase.Running };

    public bool TankCanAction => IsGaming || IsSpecialSettleTime;

    /// <summary>Whether this is a ranked match, in which two pairs play the same levels.</summary>
    internal static bool IsRanked =>
        FormTeamDataManager.Instance.GetHouseGameData()?.GameData?.QualifyingParam is { } param
            && (int)param.QualifyingGameType == (int)SubGameType.Tank;

    protected override string ScreenPath => UIDef.SubGameTankMainUI;

    protected override string GiftStage => Folder + "Prefabs/Game/GiftView";

    public override void Init()
    {
        uITankMain = Screen?.Get<UITankMain>();
        FindParentObjects();
        var events = EventDispatcher.Instance;
        events.AddListener<SCTankBattleInfoPush>(EventType.TankBattleInfoPush, OnTankBattleInfoPush);
        events.AddListener<SCTankBattleTankPush>(EventType.TankBattleTankPush, OnTankDataPush);
        events.AddListener<SCTankBattleBulletPush>(EventType.TankBattleBulletPush, OnBulletDataPush);
        events.AddListener<SCTankBattleHitPush>(EventType.TankBattleBulletHit, OnBulletHitPush);
        events.AddListener<SCTankBattleMapPush>(EventType.TankBattleMapUpdatePush, OnMapUpdate);
        events.AddListener<SCTankBattleAgainPush>(EventType.TankBattleAgainPush, OnTankBattleAgainPush);
    }

    public override void Update(float deltaTime)
    {
        BulletSyncUpdate(deltaTime);
        TankSyncUpdate(deltaTime);
    }

    /// <summary>Shows or hides the message that the player must wait for their teammate before the next level.</summary>
    public void WaittingNext(bool isShown)
    {
        if (uITankMain.IsAlive()) uITankMain.WaittingNext(isShown);
    }

    public PlayerInfo? GetPlayerInfo(long uid) => GameData?.Players.GetValueOrDefault(uid);

    public PlayerInfo? GetPartner(long playerUid) => GameData?.Players.FirstOrDefault(player => player.Key != playerUid).Value;

    public override bool HasGiftOffer =>
        GameData is { Result: Result.Rwin } && GetPlayerInfo(DataManager.Instance.uid) is { NormalGift: not null } self
            && GetPartner(self.Uid) is { } partner && SubGameManager.Instance.IsPlayerOnline(partner.Uid);

    public int GetTankScore(Tank tank) => AllTanks.Find(known => known.TankType == tank.TankType && known.Level == tank.Level)?.Score ?? 0;

    public int GetTankScore(int tankType) => AllTanks.Find(known => known.TankType == tankType)?.Score ?? 0;

    public static TableTankBattleTanks? GetTankConfig(int tankType, int tankLevel) =>
        TableManager.Instance.GetTankBattleTanks(row => row.TankType == tankType && row.Level == tankLevel);

    public static TableTankBattleTanks? GetTankConfig(Tank tankData) => GetTankConfig(tankData.TankType, tankData.Level);

    public bool HasPlayingGift() => Gifts is { HasPlayingGift: true };

    private void OnTankBattleInfoPush(SCTankBattleInfoPush data)
    {
        var last = GameData;
        GameData = data;
        var self = data.Players.Values.FirstOrDefault(player => player.Uid == DataManager.Instance.uid);
        IsSpector = self is null;
        if (self is not null) IsHost = self.IsHost;
        if (data.Phase == Phase.Running && last?.Phase != Phase.Running) BeginLevel(data, last);
        if (data.Phase == Phase.Settle && last?.Phase == Phase.Running)
        {
            IsSpecialSettleTime = true;
            After(SettleDelay, () => Settle(data));
        }
        if (data.Phase == Phase.Settle && last is null or { Phase: Phase.Init })
        {
            App.QuitToGameEntry();
            return;
        }
        UpdateProps(data);
        UpdateGlobalBuff(data);
    }

    private void BeginLevel(SCTankBattleInfoPush data, SCTankBattleInfoPush? previousData)
    {
        AllTanks = [.. data.ConfigTanks];
        if (uITankMain.IsAlive())
        {
            uITankMain.WaittingJoin(false);
            uITankMain.Watching(IsSpector);
        }
        if (previousData is null or { Phase: Phase.Settle or Phase.Init })
            EventDispatcher.Instance.DispatchEvent(EventType.TankBattleNewLevel, previousData);
        CreateGame(data);
    }

    private void Settle(SCTankBattleInfoPush data)
    {
        if (SubGameManager.CheckNull() || SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>() != this) return;
        IsSpecialSettleTime = false;
        var isWon = data.Result == Result.Rwin;
        if (!IsSpector)
        {
            FormTeamDataManager.Instance.TrackPointGameResult(
                isWon ? FormTeamDataManager.ResultEnum.Win : FormTeamDataManager.ResultEnum.Lost, -1);
        }
        // Don't show spectators this result if the next level has already begun.
        else if (GameData is not { Phase: Phase.Settle }) return;
        UIManager.Instance.OpenPopWindow(isWon ? UIDef.SubGameTankUISettle : UIDef.SubGameTankUILose, args: data);
    }

    private void OnTankBattleAgainPush(SCTankBattleAgainPush push)
    {
        if (push.Canceled) SubGameManager.Instance.ReturnToLobby();
    }

    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.TankBattleGiftShowGift, gift, show);
        if (show) UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUIGiftMask, args: gift);
    }
}
