using DefProto;
using PlayerInfo = DefProto.MatchThree.Types.Player;
using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>
/// Match-three of two teams on one board: whoever's turn it is moves, everybody's board follows, and what goes hurts the
/// other team. The server decides; this keeps what it tells.
/// </summary>
[MiniGame(SubGameType.Eliminate)]
public sealed partial class SubGameEliminate : SubGameBase
{
    public const string ResPathPrefix = "Assets/Art_MiniGame/Content/Eliminate/MatchThree/MatchThree/Mellowfig/Res";

    internal const string Sounds = "Assets/Art_MiniGame/Content/Eliminate/Sound/";

    private const float SoundVolume = 0.5f;
    private const int StepsOfTurn = 2;

    private int _RemainingSteps = StepsOfTurn;
    private bool _IsInit;
    private UIPopWindow? _SettlePopWindow;

    /// <summary>The game as the server last told of it; none before that.</summary>
    public SCMatchThreeInfoPush? SCMatchThreeInfoData { get; private set; }

    public long CurrentPlayerUiD => SCMatchThreeInfoData?.CurrentPlayerUid ?? 0;

    public override bool AwaitsPlayer => IsSelfCurrentPlay();

    private static long OwnUid => DataManager.Instance.uid;

    private PlayerInfo? Self => GetPlayerInfo(OwnUid);

    /// <summary>Loads a part of the board's own assets.</summary>
    public static T? Load<T>(string path) where T : class,
    IAsset<T> => ResourceManager.Instance.LoadWithAssetPath<T>($"{ResPathPrefix}/{path}");

    protected override string ScreenPath => UIDef.SubGameEliminate;

    protected override string GiftStage => "Assets/Art_MiniGame/Content/Eliminate/Prefabs/GiftView";

    public override void Init()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<SCMatchThreeInfoPush>(EventType.OnSCMatchThreeInfoPush, OnSCMatchThreeInfoPush);
        events.AddListener<SCMatchThreeTurnPush>(EventType.OnSCMatchThreeTurnPush, OnSCMatchThreeTurnPush);
        events.AddListener<SCMatchThreeOperationEndPush>(EventType.OnSCMatchThreeOperationEndPush, OnSCMatchThreeOperationEndPush);
        events.AddListener<SCMatchThreeAgainPush>(EventType.OnSCMatchThreeAgainPush, OnSCMatchThreeAgainPush);
    }

    public bool IsSpectator() => Self is null;

    /// <summary>Whether somebody plays on the player's side; the player does.</summary>
    public bool IsSelfTeam(long uid) => Self is { } self && GetPlayerInfo(uid) is { } player && player.Color == self.Color;

    public PlayerInfo? GetPlayerInfo(long uid) => SCMatchThreeInfoData?.Players.GetValueOrDefault(uid);

    /// <summary>The other one of the player's team; nobody when each plays alone.</summary>
    public PlayerInfo? GetPartner() =>
        SCMatchThreeInfoData?.Players.Values.FirstOrDefault(player => player.Uid != OwnUid && IsSelfTeam(player.Uid));

    /// <summary>The other one of two.</summary>
    public PlayerInfo? GetOpponent() => SCMatchThreeInfoData?.Players.Values.FirstOrDefault(player => player.Uid != OwnUid);

    public bool IsSelfCurrentPlay() => SCMatchThreeInfoData is { State: State.SRunning } info && info.CurrentPlayerUid == OwnUid;

    internal static void PlaySound(string name) => SoundManager.Instance.PlayEffectMusic(Sounds + name, volume: SoundVolume);
}
