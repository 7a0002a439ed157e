using DefProto;

namespace Client;

/// <summary>Match-three for two teams who take turns on one board.</summary>
[Plays(SubGameType.Eliminate)]
public sealed partial class SubGameEliminate : SubGameBase
{
    private const string ResPathPrefix = "Assets/Art_MiniGame/Content/Eliminate/MatchThree/MatchThree/Mellowfig/Res";

    public override string GameName => "Eliminate";

    public override int GameId => (int)SubGameType.Eliminate;

    public override SubGameType GameType => SubGameType.Eliminate;

    /// <summary>The game as the server last told of it; none before that.</summary>
    public SCMatchThreeInfoPush? SCMatchThreeInfoData { get; private set; }

    public long CurrentPlayerUiD => SCMatchThreeInfoData?.CurrentPlayerUid ?? 0;

    /// <summary>Loads one of the board's assets.</summary>
    public static T? Load<T>(string path) where T : class, IAsset<T> => ResourceManager.Instance.LoadWithAssetPath<T>($"{ResPathPrefix}/{path}");

    public bool IsSpectator() => SCMatchThreeInfoData?.Players.ContainsKey(DataManager.Instance.uid) != true;

    public bool IsSelfCurrentPlay() =>
        SCMatchThreeInfoData is { State: MatchThree.Types.State.SRunning } info && info.CurrentPlayerUid == DataManager.Instance.uid;

    public void ShakeCamera() { }
}
