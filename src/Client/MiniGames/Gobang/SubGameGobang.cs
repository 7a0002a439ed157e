using DefProto;

namespace Client;

/// <summary>Five in a row, for two.</summary>
[Plays(SubGameType.Gobang)]
public sealed class SubGameGobang : SubGameBase
{
    public override string GameName => "Gobang";

    public override int GameId => (int)SubGameType.Gobang;

    public override SubGameType GameType => SubGameType.Gobang;

    /// <summary>The game as the server last told of it; none before that.</summary>
    public SCGobangInfoPush? GobangInfo { get; private set; }

    public override void Init() => EventDispatcher.Instance.AddListener<SCGobangInfoPush>(EventType.SubGameGobangInfoPush, SCGobangInfoPush);

    public override void Clear() => EventDispatcher.Instance.RemoveListener<SCGobangInfoPush>(EventType.SubGameGobangInfoPush, SCGobangInfoPush);

    private void SCGobangInfoPush(SCGobangInfoPush push) => GobangInfo = push;
}
