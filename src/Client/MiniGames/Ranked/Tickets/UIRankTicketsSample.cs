using DefProto;
using Card = DefProto.Scratch.Types.Card;
using Cell = DefProto.Scratch.Types.CardCell;

namespace Gallery;

public sealed class UIRankTicketsSample : Sample
{
    public void Bag() =>
        Open(
            UIDef.UIRankScratchTickets,
            new SCGameScratchCardsBagPush { Cards = { new Card { Type = 1 }, new Card { Type = 3 }, new Card { Type = 1 } } });

    public void Numbers() =>
        Open(
            UIDef.UIRankScratchTicketClassA,
            new Card { Type = 1, Card1 = new() { WinningCells = { Cells(2, seen: 1) }, PoolCells = { Cells(6, seen: 3) } } });

    public void Sevens() => Open(UIDef.UIRankScratchTicketClassB, new Card
    {
        Type = 2,
        Card2 = new()
        {
            WinningCells = new Cell { Uuid = 90, IconId = 2, IsOpen = true },
            PoolCells = { Cells(5, seen: 2), new Cell { Uuid = 91, Number = 77, Coins = 188, IsOpen = true } }
        },
    });

    public void Regions() => Open(UIDef.UIRankScratchTicketClassC, new Card
    {
        Type = 3,
        Card3 = new()
        {
            IconWinningCell = { Cells(4, seen: 2) },
            IconPoolCells = { Cells(4, seen: 2, first: 10) },
            NumberWinningCells = { Cells(2, seen: 1, first: 20) },
            NumberPoolCells = { Cells(8, seen: 4, first: 30) },
        },
    });

    private static IEnumerable<Cell> Cells(int count, int seen, int first = 0) =>
        Enumerable.Range(0, count).Select(
            i =>
                new Cell
                {
                    Uuid = first + i + 1, Number = 11 + i, Coins = 66, IconId = i % 6 + 1, Group = i / 4, Pos = i % 4, IsOpen = i < seen
                });

    private static void Open(string path, object arg)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(path, args: arg);
    }
}
