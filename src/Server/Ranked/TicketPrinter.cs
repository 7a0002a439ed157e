using Card = DefProto.Scratch.Types.Card;
using Cell = DefProto.Scratch.Types.CardCell;

namespace Server;

/// <summary>Prints scratch tickets: what stands below their covers adds up to the prize that was drawn.</summary>
public sealed class TicketPrinter(Random random, IReadOnlyList<int> prizes)
{
    private const int Pictures = 6;

    private static readonly int[] Lucky = [7, 77, 777];

    private long lastCell;

    /// <summary>What a ticket brings, as anybody can read off it.</summary>
    public static int PrizeOf(Card card) => (int)(card.Type switch
    {
        1 => Sum(card.Card1.PoolCells.Where(cell => card.Card1.WinningCells.Any(won => won.Number == cell.Number))),
        2 => Sum(card.Card2.PoolCells.Where(cell => Lucky.Contains(cell.Number)).Append(card.Card2.WinningCells)),
        _ => PrizeOf(card.Card3),
    });

    public Card Print(long uuid, int type, int prize)
    {
        lastCell = 0;
        var card = new Card { Uuid = uuid, Type = type };
        switch (type)
        {
            case 1: card.Card1 = PrintNumbers(prize); break;
            case 2: card.Card2 = PrintSevens(prize); break;
            default: card.Card3 = PrintRegions(prize); break;
        }
        return card;
    }

    private static long Sum(IEnumerable<Cell> cells) => cells.Sum(cell => (long)cell.Coins);

    private static long PrizeOf(DefProto.Scratch.Types.Card3 card)
    {
        var row = card.IconWinningCell;
        var pictures = row.Take(row.Count - 1).Select(cell => cell.IconId).Distinct().Count() == 1 ? (long)row[^1].Coins : 0;
        var numbers = card.NumberPoolCells.GroupBy(cell => cell.Group)
            .Where(group => group.Any(cell => cell.Coins == 0 && card.NumberWinningCells.Any(won => won.Number == cell.Number)))
            .Sum(group => (long)group.MaxBy(cell => cell.Pos)!.Coins);
        return pictures + Sum(card.IconPoolCells) + numbers;
    }

    /// <summary>Two winning numbers, and six that would like to be.</summary>
    private DefProto.Scratch.Types.Card1 PrintNumbers(int prize)
    {
        var numbers = Numbers(8);
        var card = new DefProto.Scratch.Types.Card1
        {
            WinningCells = { numbers.Take(2).Select(number => Make(number)) },
            PoolCells = { numbers.Skip(2).Select(number => Make(number, Bait())) }
        };
        if (prize > 0) Change(card.PoolCells, cell => (cell.Number, cell.Coins) = (numbers[random.Next(2)], (ulong)prize));
        return card;
    }

    /// <summary>Sevens win, and so does a prize at the top in place of a picture.</summary>
    private DefProto.Scratch.Types.Card2 PrintSevens(int prize)
    {
        var isOnTop = prize > 0 && random.Next(2) == 0;
        var card = new DefProto.Scratch.Types.Card2
        {
            WinningCells = isOnTop ? Make(0, prize) : Picture(), PoolCells = { Numbers(6).Select(number => Make(number, Bait())) }
        };
        if (prize > 0 && !isOnTop)
            Change(card.PoolCells, cell => (cell.Number, cell.Coins) = (Lucky[random.Next(Lucky.Length)], (ulong)prize));
        return card;
    }

    /// <summary>Three ways to win: a row of equal pictures, a hidden prize, or a number in a row.</summary>
    private DefProto.Scratch.Types.Card3 PrintRegions(int prize)
    {
        var way = prize > 0 ? random.Next(3) : -1;
        var first = random.Next(Pictures);
        var numbers = Numbers(8);
        var card = new DefProto.Scratch.Types.Card3
        {
            // The second picture differs from the first, unless the row wins.
            IconWinningCell =
            {
                Picture(first), Picture(way == 0 ? first : first + 1 + random.Next(Pictures - 1)),
                Picture(way == 0 ? first : random.Next(Pictures)), Make(0, way == 0 ? prize : Bait())
            },
            IconPoolCells = { Picture(), Picture(), Picture(), Picture() },
            NumberWinningCells = { Make(numbers[0]), Make(numbers[1]) },
        };
        if (way == 1) Change(card.IconPoolCells, cell => (cell.IconId, cell.Coins) = (0, (ulong)prize));
        var lucky = way == 2 ? random.Next(2) : -1;
        for (var group = 0; group < 2; group++)
        {
            for (var place = 0; place < 3; place++)
            {
                var number = group == lucky && place == 1 ? numbers[random.Next(2)] : numbers[2 + group * 3 + place];
                card.NumberPoolCells.Add(Make(number, group: group, place: place));
            }
            card.NumberPoolCells.Add(Make(0, group == lucky ? prize : Bait(), group, 3));
        }
        return card;
    }

    private void Change(IList<Cell> cells, Action<Cell> change) => change(cells[random.Next(cells.Count)]);

    private List<int> Numbers(int count) =>
        [.. Enumerable.Range(1, 60).Where(number => !Lucky.Contains(number)).OrderBy(_ => random.Next()).Take(count)];

    private int Bait() => prizes[random.Next(prizes.Count)];

    private Cell Picture(int? number = null) => new() { Uuid = ++lastCell, IconId = (number ?? random.Next(Pictures)) % Pictures + 1 };

    private Cell Make(int number, int coins = 0, int group = 0, int place = 0) =>
        new() { Uuid = ++lastCell, Number = number, Coins = (ulong)coins, Group = group, Pos = place };
}
