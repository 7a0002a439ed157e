using DefProto;
using Phase = DefProto.BridgeRace.Types.Phase;
using Rank = DefProto.BridgeRace.Types.Rank;
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>The client's side of the bridge race. Teams of two collect bricks, build bridges with them and race to the top.</summary>
[MiniGame(SubGameType.BridgeRace)]
public sealed partial class SubGameBridgeRace : SubGameBase
{
    public const string Folder = "Assets/Art_MiniGame/Content/BridgeRace/";

    /// <summary>The physics layer of all racers except the player's own.</summary>
    internal const string OthersLayer = "OtherPlayer";

    /// <summary>The physics layer of barriers that only stop the player's own racer.</summary>
    private const string BarrierLayer = "BridgeBarrier";

    private bool isSpectator;
    private long curFollowUID;
    private Phase phase = Phase.Init;
    private bool cleared;
    private UIPopWindow? result;

    public UISubGameBridgeRaceMain? mainUI { get; private set; }

    /// <summary>Whether the race is in progress.</summary>
    public bool GameActing { get; private set; }

    public long hostPlayerUID { get; private set; }

    public long beginDeadlineTime { get; private set; }

    /// <summary>When the race ends, in milliseconds of server time, or 0 until a team has reached the finish.</summary>
    public long endDeadlineTime { get; private set; }

    public Phase Phase => phase;

    public List<Rank>? rankList { get; private set; }

    public int winnerTeamID { get; private set; }

    public SCBridgeRaceEnd.Types.EndGift? EndGift { get; private set; }

    private static long OwnUid => DataManager.Instance.uid;

    protected override string ScreenPath => UIDef.SubGameBridgeRaceMainUI;

    protected override string GiftStage => Folder + "GiftView";

    public bool IsSpectator() => isSpectator;

    public bool HasPlayingGift() => Gifts?.HasPlayingGift == true;

    public override void Init(IList<DefProto.Player> players)
    {
        SpectatorCheck();
        World.Current.Physics.Pass(Layer.GetOrCreate(OthersLayer), Layer.GetOrCreate(BarrierLayer));
        mainUI = Screen?.Get<UISubGameBridgeRaceMain>();
        InitWorldItems(players);
        SubscribeToRaceEvents();
    }

    public override void Clear()
    {
        GameActing = false;
        foreach (var player in netPlayerMap.Values) Util.DestroySceneObject(player);
        netPlayerMap.Clear();
        foreach (var brick in GroundBrickList) Util.DestroySceneObject(brick);
        foreach (var door in doorList) Util.DestroySceneObject(door);
        UnsubscribeFromSceneUpdates();
        cleared = true;
    }

    public override void Update(float deltaTime)
    {
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        GameActing = phase == Phase.Running && now >= beginDeadlineTime && (endDeadlineTime < 1 || now < endDeadlineTime);
        if (cameraFollower?.reference is { Object.IsAlive: true } followed)
            foreach (var player in netPlayerMap.Values) player.FadePile(BlocksView(player.Transform.Position - followed.Position));
        if (selfPlayer is not { IsAlive: true } self) return;
        UpdateGuideArrows(self);
        ExplainBarrierIfBlocked(self);
    }

    /// <summary>Returns whether a racer may block the camera's view.</summary>
    /// <param name="offset">The racer's position, relative to the racer that the camera follows.</param>
    private static bool BlocksView(Vector3 offset) => offset.Z is > -9 and < 0.5f && MathF.Abs(offset.X) < 3;

    /// <summary>Moves the player's racer in the direction of the joystick.</summary>
    public void MoveInput(float x, float y) => selfPlayer?.MoveVector = GameActing ? new Vector2(x, y) : default;

    internal static void PlaySound(string soundName) => SoundManager.Instance.PlayEffectMusic($"{Folder}Sound/{soundName}.mp3");

    protected override void OnInitDebugPanel()
    {
        base.OnInitDebugPanel();
        RegisterDebugAction("收集1砖", () => DebugCollectBrick(1));
        RegisterDebugAction("收集30砖", () => DebugCollectBrick(30));
        RegisterDebugAction("人物位置重置", () => selfPlayer?.ForceSetPosition(default));
        RegisterDebugAction("游戏信息", () => Util.ShowFlyText(OwnUid == hostPlayerUID ? "是主机" : "不是主机"));
        RegisterDebugAction(
            "测试1",
            () =>
                Util.ShowFlyText("bridgeInfo:" + string.Concat(allBridges.Select(bridge => $"{bridge.bridgeId}({bridge.IsFinished()})"))));
        RegisterDebugAction("测试2", () => selfPlayer?.ShowDropEffect(3));
        RegisterDebugAction("庆祝", () => rewardStage?.ShowResultDisplay());
    }

    private void SpectatorCheck() =>
        isSpectator = FormTeamDataManager.Instance.GetHouseGameData()?.Players.Any(player => player.User?.Uid == OwnUid) != true;

    private void DebugCollectBrick(int count)
    {
        for (var i = GroundBrickList.Count - 1; i >= 0 && count > 0; i--)
        {
            var brick = GroundBrickList[i];
            if (!brick.CanCollect()) continue;
            brick.TryCollect();
            GameService.Instance.BridgeRacePickUp(brick.brickId, OwnUid);
            count--;
        }
    }
}
