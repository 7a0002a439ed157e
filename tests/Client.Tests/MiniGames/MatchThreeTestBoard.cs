using DefProto;
using Gallery;
using Mellowfig.Scripts.Core;
using Row = DefProto.MatchThree.Types.Row;

namespace Client.Tests.MiniGames;

/// <summary>
/// A match-three board for tests, without a server. Each letter stands for a piece: "a" has the first colour, "*" is a multicolour piece,
/// and "." is a random one.
/// </summary>
public sealed class MatchThreeTestBoard : IDisposable
{
    private const string LevelPath = "Assets/Art_MiniGame/Content/Eliminate/MatchThree/MatchThree/Mellowfig/Res/Levels/Level_7.asset";
    private const int Seed = 12;

    /// <summary>The random seed for the pieces that appear during the first move.</summary>
    public const int FirstSeed = Seed + 1;

    private readonly TestClient client = new();
    private long moves;

    /// <param name="rows">The rows of the board, separated by spaces.</param>
    /// <param name="level">The content of the level file, or null for the level of the real game.</param>
    public MatchThreeTestBoard(string rows, string? level = null)
    {
        if (level is not null) client.AddFile(LevelPath, level);
        TableManager.Instance.LoadTables();
        client.World.Assets.Find<Template>("Assets/GameRes/Scene/SubGameEliminate/SubGameEliminate")!.CreateObject();
        client.Run(0.1);
        SubGameManager.Instance.StartGame(SubGameType.Eliminate, []);
        EventDispatcher.Instance.AddListener<List<Vector3>,
        long>(EventType.MatchThreeDestroyPos, (places, _) => RemovedGroups.Add(places.Count));
        var info = new SCMatchThreeInfoPush { State = MatchThree.Types.State.SRunning, RandSeed = Seed, CurrentPlayerUid = 7 };
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeInfoPush, info);
        var end = new MatchThree.Types.OperationEnd { Board = { rows.Split(' ').Select(ParseRow) } };
        EventDispatcher.Instance.DispatchEvent(
            EventType.OnSCMatchThreeOperationEndPush, new SCMatchThreeOperationEndPush { OperationEnd = end });
        RunUntil(() => Manager.gameStatus == GameState.WaitForPopup);
    }

    public static LevelManager Manager => LevelManager.Instance!;

    /// <summary>The size of each group of pieces removed by the last move.</summary>
    public List<int> RemovedGroups { get; } = [];

    /// <summary>Swaps two pieces as if the server had announced the move, and waits until the board is at rest.</summary>
    public void Swap(int x, int y, int toX, int toY)
    {
        RemovedGroups.Clear();
        var move = new MatchThree.Types.MoveItemOp { SourceX = x, SourceY = y, TargetX = toX, TargetY = toY };
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeOperationPush, new SCMatchThreeOperationPush
        {
            OperationUuid = ++moves,
            Operation = new MatchThree.Types.Operation
            {
                OperationType = MatchThree.Types.OperationType.OtMoveItem, MoveItemOp = move, RandSeed = Seed + (int)moves
            },
        });
        client.Run(0.5);
        RunUntil(() => Manager is { DragBlocked: false } && Manager.IsStopFalling());
    }

    public void Run(double seconds) => client.Run(seconds);

    /// <summary>Returns the rows of the board in the format that the constructor takes.</summary>
    public string GetRows() =>
        string.Join(' ', Manager.field!.squaresArray.Chunk(8).Select(row =>
            string.Concat(row.Select(square => square.Item?.BoardColor switch
            {
                null => '_',
                11 => '*',
                var color => (char)('a' + color),
            }))));

    public void Dispose() => client.Dispose();

    private static Row ParseRow(string letters) => new()
    {
        Items =
        {
            letters.Select(letter => new MatchThree.Types.Item { Color = letter switch { '*' => 11, '.' => -1, _ => letter - 'a' } })
        },
    };

    private void RunUntil(Func<bool> condition)
    {
        for (var i = 0; i < 1200 && !condition(); i++) client.Run();
        Assert.True(condition(), $"It has not come to that: {GetRows()}");
    }
}
