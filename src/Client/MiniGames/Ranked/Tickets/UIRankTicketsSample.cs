/*
 * Opens the ticket windows with made-up data, so that they can be viewed without a match. Each
 * public method builds the message or card that its window expects, mostly with CreateCells, and
 * passes it to Open. Some cells are already open, so both covered and uncovered cells appear.
 */
using DefProto;
using Card = DefProto.Scratch.Types.Card;
using Cell = DefProto.Scratch.Types.CardCell;

namespace Gallery;

public sealed class UIRankTicketsSample : Sample
{
    /// <summary>
    /// The counts should be two tickets of type 1, none of type 2 and one of type 3.
    /// </summary>
    public void ShowTicketList() =>
        Open(
            UIDef.UIRankScratchTickets,
            new SCGameScratchCardsBagPush { Cards = { new Card { Type = 1 }, new Card { Type = 3 }, new Card { Type = 1 } } });

    /// <summary>
    /// Winning number 11 is open and 12 is covered, while pool numbers 11 to 13 are open. One match
    /// is therefore visible, and another still waits for its winning number.
    /// </summary>
    public void ShowTicketWithNumbers() =>
        Open(
            UIDef.UIRankScratchTicketClassA,
            new Card { Type = 1, Card1 = new() { WinningCells = { CreateCells(2, seen: 1) }, PoolCells = { CreateCells(6, seen: 3) } } });

    public void ShowTicketWithSevens() => Open(UIDef.UIRankScratchTicketClassB, new Card
    {
        Type = 2,
        Card2 = new()
        {
            WinningCells = new Cell { Uuid = 90, IconId = 2, IsOpen = true },
            PoolCells = { CreateCells(5, seen: 2), new Cell { Uuid = 91, Number = 77, Coins = 188, IsOpen = true } }
        },
    });

    /// <summary>
    /// The values for first keep the IDs of the four lists apart: 1 to 4, 11 to 14, 21 to 22 and 31
    /// to 38. The pictures in the top row are 1, 2 and 3, so that row doesn't win.
    /// </summary>
    public void ShowTicketWithRegions() => Open(UIDef.UIRankScratchTicketClassC, new Card
    {
        Type = 3,
        Card3 = new()
        {
            IconWinningCell = { CreateCells(4, seen: 2) },
            IconPoolCells = { CreateCells(4, seen: 2, first: 10) },
            NumberWinningCells = { CreateCells(2, seen: 1, first: 20) },
            NumberPoolCells = { CreateCells(8, seen: 4, first: 30) },
        },
    });

    /// <summary>
    /// Numbers start at 11 in each call, so lists made separately contain matching numbers. Eight
    /// cells form two groups of four, with positions 0 to 3 in each.
    /// </summary>
    private static IEnumerable<Cell> CreateCells(int count, int seen, int first = 0) =>
        Enumerable.Range(0, count).Select(
            i =>
                new Cell
                {
                    Uuid = first + i + 1, Number = 11 + i, Coins = 66, IconId = i % 6 + 1, Group = i / 4, Pos = i % 4, IsOpen = i < seen
                });

    private static void Open(string windowPath, object arg)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(windowPath, args: arg);
    }
}
