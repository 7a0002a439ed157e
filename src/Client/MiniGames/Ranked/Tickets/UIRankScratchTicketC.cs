/*
 * Builds a ticket with three separate regions, each with its own rule for winning. SetData places
 * the cells of each region under that region's root through CreateCell, and passes a win condition
 * where the cell can win. Conditions that depend on other cells hold references to them and look
 * at their state when called.
 */
using Card = DefProto.Scratch.Types.Card;

namespace Client;

/// <summary>A scratch ticket with three ways to win: a row of identical pictures, a hidden prize, or a winning number.</summary>
public sealed class UIRankScratchTicketC : UIRankScratchTicketBase
{
    public SceneObject Region1Root;
    public SceneObject Region2Root;
    public SceneObject Region3WinNumberRoot;
    public SceneObject Region3CellRoot;
    public ScratchCellWinCoin Region1WinCoin;
    public ScratchCellIcon IconCellTemplate;
    public ScratchCellCoin CoinCellTemplate;
    public ScratchCellNumber NumberCellTemplate;
    public ScratchCellWinNumber WinNumberTemplate;
    public ScratchCellWinCoin WinCoinTemplate;

    private protected override void SetData(Card card)
    {
        if (card.Card3 is not { } cells) return;
        // The last entry isn't a picture but the prize for the row: four entries give three
        // pictures and one prize.
        var row = cells.IconWinningCell.Take(cells.IconWinningCell.Count - 1)
            .Select(cell => CreateCell(IconCellTemplate, Region1Root, cell))
            .ToList();
        // Pictures 2, 2, 2 leave one distinct value and make a row, while 2, 2, 5 leave two. An
        // empty row leaves none, so it doesn't win.
        var isRow = row.Select(cell => cell.CellData!.IconId).Distinct().Count() == 1;
        if (cells.IconWinningCell.Count > 0)
        {
            // Even with a complete row, the prize isn't marked until each picture in the row is
            // uncovered.
            Region1WinCoin.SetData(this, cells.IconWinningCell[^1], () => isRow && row.TrueForAll(cell => cell.IsSeen));
            Region1WinCoin.Object.SetParent(Region1Root);
        }
        foreach (var cell in cells.IconPoolCells)
        {
            // IconId 0 means that the cell hides a prize, which wins as soon as it is checked.
            if (cell.IconId != 0) CreateCell(IconCellTemplate, Region2Root, cell);
            else CreateCell(CoinCellTemplate, Region2Root, cell, () => true);
        }
        var winners = cells.NumberWinningCells.Select(cell => CreateCell(WinNumberTemplate, Region3WinNumberRoot, cell)).ToList();
        foreach (var group in cells.NumberPoolCells.GroupBy(cell => cell.Group))
        {
            // The cell with the highest Pos in a group is the group's prize: with positions 0 to
            // 3, cell 3 is the prize and cells 0 to 2 are numbers.
            var last = group.Max(cell => cell.Pos);
            // Declared once per group and captured by the conditions below, so number cells
            // created before the prize cell still see it later. Until the prize is uncovered, no
            // number in the group wins.
            ScratchCellBase? prize = null;
            foreach (var cell in group)
            {
                if (cell.Pos == last) prize = CreateCell(WinCoinTemplate, Region3CellRoot, cell);
                else CreateCell(
                    NumberCellTemplate, Region3CellRoot, cell, () => prize is { IsSeen: true } && IsUncoveredWinner(winners, cell.Number));
            }
        }
    }

    private T CreateCell<T>(T template, SceneObject root, DefProto.Scratch.Types.CardCell cell, Func<bool>? wins = null) where T
        : ScratchCellBase
    {
        var newCell = template.Object.CopyTo(root).Get<T>()!;
        newCell.SetData(this, cell, wins);
        return newCell;
    }
}
