/*
 * Prints scratch tickets of three types whose cells add up to exactly the prize that the caller
 * asks for. PrintTicket picks a layout, which puts random prizes on losing spots as decoys and
 * gives a prize above 0 one winning spot. GetPrize works the other way and reads the prize back
 * from the cells alone, so each layout must change together with its counting rule. Cell ids come
 * from a counter that PrintTicket resets, so one printer can't print two tickets at the same time.
 */
using Card = DefProto.Scratch.Types.Card;
using Cell = DefProto.Scratch.Types.CardCell;

namespace Server;

/// <summary>Creates scratch tickets that win a given prize.</summary>
public sealed class TicketPrinter(Random random, IReadOnlyList<int> prizes)
{
    private const int PictureCount = 6;

    /// <summary>
    /// PickRandomNumbers leaves these out, so that a sevens ticket without a prize can't win by
    /// chance.
    /// </summary>
    private static readonly int[] LuckyNumbers = [7, 77, 777];

    private long lastCell;

    /// <summary>Returns the prize of a ticket, calculated from its cells.</summary>
    public static int GetPrize(Card card) => (int)(card.Type switch
    {
        1 => SumCoins(card.Card1.PoolCells.Where(cell => card.Card1.WinningCells.Any(won => won.Number == cell.Number))),
        2 => SumCoins(card.Card2.PoolCells.Where(cell => LuckyNumbers.Contains(cell.Number)).Append(card.Card2.WinningCells)),
        _ => GetPrize(card.Card3),
    });

    public Card PrintTicket(long uuid, int ticketType, int prize)
    {
        // Cell ids start again at 1, so they are unique only within one ticket.
        lastCell = 0;
        var card = new Card { Uuid = uuid, Type = ticketType };
        switch (ticketType)
        {
            case 1: card.Card1 = PrintNumberTicket(prize); break;
            case 2: card.Card2 = PrintSevensTicket(prize); break;
            default: card.Card3 = PrintMixedTicket(prize); break;
        }
        return card;
    }

    private static long SumCoins(IEnumerable<Cell> cells) => cells.Sum(cell => (long)cell.Coins);

    private static long GetPrize(DefProto.Scratch.Types.Card3 card)
    {
        var row = card.IconWinningCell;
        // The last cell holds the coins, and the pictures before it must all be the same for them
        // to count.
        var pictures = row.Take(row.Count - 1).Select(cell => cell.IconId).Distinct().Count() == 1 ? (long)row[^1].Coins : 0;
        // A group wins if one of its numbers matches a winning number. Its coins are in the cell
        // with the highest position, which is why PrintMixedTicket adds that cell at position 3.
        var numbers = card.NumberPoolCells.GroupBy(cell => cell.Group)
            .Where(group => group.Any(cell => cell.Coins == 0 && card.NumberWinningCells.Any(won => won.Number == cell.Number)))
            .Sum(group => (long)group.MaxBy(cell => cell.Pos)!.Coins);
        return pictures + SumCoins(card.IconPoolCells) + numbers;
    }

    /// <summary>Creates a ticket that wins if one of its six numbers matches one of the two winning numbers.</summary>
    private DefProto.Scratch.Types.Card1 PrintNumberTicket(int prize)
    {
        // The first two numbers win and the other six fill the pool. All eight differ, so no pool
        // cell matches by chance.
        var numbers = PickRandomNumbers(8);
        var card = new DefProto.Scratch.Types.Card1
        {
            WinningCells = { numbers.Take(2).Select(number => CreateCell(number)) },
            PoolCells = { numbers.Skip(2).Select(number => CreateCell(number, PickRandomPrize())) }
        };
        // Overwrites both the number and the decoy coins of one pool cell, so that only this cell
        // counts.
        if (prize > 0) ChangeRandomCell(card.PoolCells, cell => (cell.Number, cell.Coins) = (numbers[random.Next(2)], (ulong)prize));
        return card;
    }

    /// <summary>Creates a ticket that wins with the number 7, 77 or 777, or with a prize in the top cell.</summary>
    private DefProto.Scratch.Types.Card2 PrintSevensTicket(int prize)
    {
        // A prize goes either into the top cell or into the pool, never both, because GetPrize
        // adds the two.
        var isOnTop = prize > 0 && random.Next(2) == 0;
        var card = new DefProto.Scratch.Types.Card2
        {
            WinningCells = isOnTop ? CreateCell(0, prize) : CreatePictureCell(),
            PoolCells = { PickRandomNumbers(6).Select(number => CreateCell(number, PickRandomPrize())) }
        };
        if (prize > 0 && !isOnTop)
            ChangeRandomCell(
                card.PoolCells, cell => (cell.Number, cell.Coins) = (LuckyNumbers[random.Next(LuckyNumbers.Length)], (ulong)prize));
        return card;
    }

    /// <summary>Creates a ticket that wins with three identical pictures, a hidden prize, or a winning number.</summary>
    private DefProto.Scratch.Types.Card3 PrintMixedTicket(int prize)
    {
        // 0 puts the prize in the picture row, 1 in a picture of the pool, 2 in a number group,
        // and -1 nowhere.
        var way = prize > 0 ? random.Next(3) : -1;
        var first = random.Next(PictureCount);
        var numbers = PickRandomNumbers(8);
        // Without a prize in the row, the second picture is shifted by 1 to 5 places, so it can't
        // equal the first. For example, first = 4 and a draw of 3 give 8, which CreatePictureCell
        // turns into picture 3, while the first cell shows picture 5.
        var card = new DefProto.Scratch.Types.Card3
        {
            // The three pictures must not be identical unless this row has the prize.
            IconWinningCell =
            {
                CreatePictureCell(first), CreatePictureCell(way == 0 ? first : first + 1 + random.Next(PictureCount - 1)),
                CreatePictureCell(way == 0 ? first : random.Next(PictureCount)), CreateCell(0, way == 0 ? prize : PickRandomPrize())
            },
            IconPoolCells = { CreatePictureCell(), CreatePictureCell(), CreatePictureCell(), CreatePictureCell() },
            NumberWinningCells = { CreateCell(numbers[0]), CreateCell(numbers[1]) },
        };
        if (way == 1) ChangeRandomCell(card.IconPoolCells, cell => (cell.IconId, cell.Coins) = (0, (ulong)prize));
        // With -1, neither group gets a winning number, and both show decoy prizes.
        var lucky = way == 2 ? random.Next(2) : -1;
        for (var group = 0; group < 2; group++)
        {
            for (var place = 0; place < 3; place++)
            {
                // Group 0 uses numbers 2 to 4 and group 1 uses 5 to 7, so the eight drawn numbers
                // are just enough.
                var number = group == lucky && place == 1 ? numbers[random.Next(2)] : numbers[2 + group * 3 + place];
                card.NumberPoolCells.Add(CreateCell(number, group: group, place: place));
            }
            card.NumberPoolCells.Add(CreateCell(0, group == lucky ? prize : PickRandomPrize(), group, 3));
        }
        return card;
    }

    private void ChangeRandomCell(IList<Cell> cells, Action<Cell> change) => change(cells[random.Next(cells.Count)]);

    /// <summary>
    /// Shuffles the range and takes the first numbers, so they never repeat.
    /// </summary>
    private List<int> PickRandomNumbers(int count) =>
        [.. Enumerable.Range(1, 60).Where(number => !LuckyNumbers.Contains(number)).OrderBy(_ => random.Next()).Take(count)];

    private int PickRandomPrize() => prizes[random.Next(prizes.Count)];

    /// <summary>
    /// The remainder wraps any number from 0 up into picture 1 to 6, so picture id 0 remains free
    /// for the hidden prize.
    /// </summary>
    private Cell CreatePictureCell(int? number = null) =>
        new() { Uuid = ++lastCell, IconId = (number ?? random.Next(PictureCount)) % PictureCount + 1 };

    private Cell CreateCell(int number, int coins = 0, int group = 0, int place = 0) =>
        new() { Uuid = ++lastCell, Number = number, Coins = (ulong)coins, Group = group, Pos = place };
}
