using DefProto;
using Phase = DefProto.FishIO.Types.Phase;

namespace Client;

/// <summary>The fish arena, a mini-game for teams of two. Each player controls a fish with a weapon on its nose.</summary>
[MiniGame(SubGameType.FishIO)]
public sealed partial class SubGameFishIO : SubGameBase
{
    internal const string KillFishAudioPath = Folder + "Sound/Knife.mp3";

    private const string Folder = "Assets/Art_MiniGame/Content/FishIO/";
    private const float SyncFishInterval = 0.1f;
    private const int BossNotice = 5000;

    private readonly List<FishBase.FishData> fishesTemp = [];
    private FishIOCameraFollower? cameraFollower;
    private SceneObject? propRoot;
    private SceneObject? fishRoot;
    private float _syncFishTimer = SyncFishInterval;
    private long nextBossRefreshTimeStamp;

    public float GameWidth { get; private set; } = 200;

    public float GameHeight { get; private set; } = 150;

    public UIFishIOMain? MainUI { get; private set; }

    /// <summary>The state of the match from the server's last message, or null before the first one.</summary>
    public SCFishIOInfoPush? GameData { get; private set; }

    /// <summary>The player's own fish, or null for spectators and before the match.</summary>
    public FishPlayer? SelfFish { get; private set; }

    /// <summary>Whether this client runs the AI for all fish that no player controls.</summary>
    public bool IsHost { get; private set; }

    public bool IsSpector { get; private set; }

    /// <summary>Energy that a fish uses per second while it swims faster.</summary>
    public float EnergyConsumeSpeed { get; private set; } = 5;

    public float EnergyCapacity { get; private set; } = 25;

    public bool IsGaming => GameData?.Phase == Phase.Running;

    private static long OwnUid => DataManager.Instance.uid;

    protected override string ScreenPath => UIDef.SubGameFishIOMainUI;

    protected override string GiftStage => Folder + "GiftView.prefab";

    public override void Init()
    {
        var world = World.Current;
        cameraFollower = world.FindFirst<FishIOCameraFollower>();
        propRoot = world.Find("Arena/PropRoot");
        fishRoot = world.Find("Arena/FishRoot");
        MainUI = Screen?.Get<UIFishIOMain>();
        if (TableManager.Instance.GetFishIO_ConfigList() is [var rules, ..])
            (EnergyCapacity, EnergyConsumeSpeed) = (rules.EnergyBarCapacity, rules.EnergyConsumeSpeed);
        var events = EventDispatcher.Instance;
        events.AddListener<SCFishIOInfoPush>(EventType.FishIOInfoPush, OnFishIOInfoPush);
        events.AddListener<SCFishIOFishPush>(EventType.FishIOFishPush, OnFishDataPush);
        events.AddListener<SCFishIOPropPush>(EventType.FishIOPropPush, OnPropDataPush);
        events.AddListener<SCFishIOBossPush>(EventType.FishIOBossPush, OnBossInfoPush);
        events.AddListener<SCFishIOAgainPush>(EventType.FishIOAgainPush, OnGameAgainPush);
        events.AddListener<SCFishIORankPush>(EventType.FishIORankPush, OnRankDataPush);
    }

    public override void Update(float deltaTime)
    {
        if (!IsGaming) return;
        FishesSyncUpdate(deltaTime);
        UpdateBossRefreshEffect();
    }

    /// <summary>Sends the positions of all fish that this client has moved, in a single message.</summary>
    private void FishesSyncUpdate(float deltaTime)
    {
        _syncFishTimer += deltaTime;
        if (_syncFishTimer <= SyncFishInterval) return;
        _syncFishTimer = 0;
        fishesTemp.Clear();
        foreach (var fish in FishDict.Values)
        {
            if (!fish.NeedSync) continue;
            fishesTemp.Add(fish.fishData);
            fish.NeedSync = false;
        }
        if (fishesTemp.Count > 0) GameService.Instance.FishIOFishSync(fishesTemp);
    }

    private void UpdateBossRefreshEffect()
    {
        if (nextBossRefreshTimeStamp == 0 || MainUI is not { } screen || screen.IsBossComingEffectActive()) return;
        var left = nextBossRefreshTimeStamp - TimeUtil.GetServerTimeStampToMilliseconds();
        if (left is >= 1 and < BossNotice) screen.ShowBossComingEffect(left / 1000f + 0.5f);
    }

    private void OnBossInfoPush(SCFishIOBossPush? data)
    {
        if (data is { RefreshTime: not 0 }) nextBossRefreshTimeStamp = data.RefreshTime;
    }

    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOShowGift, gift, show);
        if (show) UIManager.Instance.OpenPopWindow(UIDef.SubGameFishIOGiftMask, args: gift);
    }
}
