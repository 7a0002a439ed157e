using DefProto;
using PlayerInfo = DefProto.MatchThree.Types.Player;
using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>
/// A match-three game between two teams on a shared board. The players take turns, and the pieces that they remove damage the other team.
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

    /// <summary>The state of the game from the server's last message, or null before the first one.</summary>
    public SCMatchThreeInfoPush? SCMatchThreeInfoData { get; private set; }

    public long CurrentPlayerUiD => SCMatchThreeInfoData?.CurrentPlayerUid ?? 0;

    public override bool AwaitsPlayer => IsSelfCurrentPlay();

    private static long OwnUid => DataManager.Instance.uid;

    private PlayerInfo? Self => GetPlayerInfo(OwnUid);

    /// <summary>Loads one of the board's assets.</summary>
    /// <param name="path">Path relative to the board's folder.</param>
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

    /// <summary>Returns whether a player is on the same team as this client's player.</summary>
    public bool IsSelfTeam(long playerUid) => Self is { } self && GetPlayerInfo(playerUid) is { } player && player.Color == self.Color;

    public PlayerInfo? GetPlayerInfo(long playerUid) => SCMatchThreeInfoData?.Players.GetValueOrDefault(playerUid);

    /// <summary>Returns the player's teammate, or null if each player plays alone.</summary>
    public PlayerInfo? GetPartner() =>
        SCMatchThreeInfoData?.Players.Values.FirstOrDefault(player => player.Uid != OwnUid && IsSelfTeam(player.Uid));

    /// <summary>Returns the opponent in a game between two players.</summary>
    public PlayerInfo? GetOpponent() => SCMatchThreeInfoData?.Players.Values.FirstOrDefault(player => player.Uid != OwnUid);

    public bool IsSelfCurrentPlay() => SCMatchThreeInfoData is { State: State.SRunning } info && info.CurrentPlayerUid == OwnUid;

    internal static void PlaySound(string soundName) => SoundManager.Instance.PlayEffectMusic(Sounds + soundName, volume: SoundVolume);
}
