using DefProto;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Client;

/// <summary>
/// Chooses the colours of new pieces. All clients draw them from the server's random seed in the same order, so that their boards stay the
/// same.
/// </summary>
public sealed partial class SubGameEliminate
{
    private const int Columns = 8;
    private const int Rounds = 200;

    private readonly Dictionary<int, Queue<int>> _ColorDic = [];
    private Random? _Random;
    private int _RandSeed;

    /// <summary>
    /// Whether the first board of a game still has to be filled. Its colours are chosen so that no matches exist at the start.
    /// </summary>
    private bool _IsInitItem = true;

    private static int ColorLimit => LevelManager.Instance?.levelData?.colorLimit ?? 0;

    /// <summary>Draws the colours of new pieces from the server's random seed. Does nothing if the seed hasn't changed.</summary>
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

    /// <summary>Returns the colour of a new piece on this square.</summary>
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

    /// <summary>Returns a random number from 0 up to, but not including, a limit. All clients get the same number.</summary>
    internal int Draw(int limit) => (_Random ??= new Random(_RandSeed)).Next(0, limit);
}
