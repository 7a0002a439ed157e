using DefProto;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Client;

/// <summary>Chooses the colours of new pieces from the server's random seed, so that all clients get the same ones.</summary>
public sealed partial class SubGameEliminate
{
    private const int Columns = 8;
    private const int Rounds = 200;

    private readonly Dictionary<int, Queue<int>> _ColorDic = [];
    private Random? _Random;
    private int _RandSeed;

    /// <summary>Whether the game's first board still has to be filled. The colours on this board must not form any matches.</summary>
    private bool _IsInitItem = true;

    private static int ColorLimit => LevelManager.Instance?.levelData?.colorLimit ?? 0;

    /// <summary>Sets the server's random seed, which determines the colours of new pieces.</summary>
    public void SetRandSeed(int seed)
    {
        if (seed == _RandSeed && _Random is not null) return;
        _RandSeed = seed;
        _Random = new Random(seed);
        _ColorDic.Clear();
        for (var round = 0; round < Rounds; round++)
        {
            for (var column = 0; column < Columns; column++)
            {
                if (!_ColorDic.TryGetValue(column, out var colors)) _ColorDic[column] = colors = new Queue<int>(Rounds);
                colors.Enqueue(_Random.Next(0, ColorLimit));
            }
        }
    }

    /// <summary>Returns the colour for a new piece on a square.</summary>
    public int GenColor(Square square)
    {
        if (!_IsInitItem) return _ColorDic.TryGetValue(square.col, out var colors) && colors.TryDequeue(out var next) ? next : 0;
        var limit = ColorLimit;
        var matching = Enumerable.Range(0, limit).Where(color => square.GetMatchColorAround(color) >= 2).ToHashSet();
        var random = _Random ??= new Random(_RandSeed);
        var drawn = random.Next(0, limit);
        while (matching.Contains(drawn) && matching.Count < limit - 1) drawn = random.Next(0, limit);
        return drawn;
    }

    /// <summary>Returns a random number from 0 up to, but not including, the limit. All clients get the same number.</summary>
    internal int Draw(int limit) => (_Random ??= new Random(_RandSeed)).Next(0, limit);
}
