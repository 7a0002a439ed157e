/*
 * Builds a ticket that wins by matching numbers. It creates the cells with winning numbers first
 * and keeps them in a list, which the win condition of each pool cell then searches.
 */
using Card = DefProto.Scratch.Types.Card;

namespace Client;

/// <summary>A scratch ticket with winning numbers. A cell wins if its number is one of them.</summary>
public sealed class UIRankScratchTicketA : UIRankScratchTicketBase
{
    public ScratchCellWinNumber WinNumTemplate;
    public ScratchCellNormal NormalCellTemplate;

    private protected override void SetData(Card card)
    {
        WinNumTemplate.Object.IsActive = NormalCellTemplate.Object.IsActive = false;
        if (card.Card1 is not { } cells) return;
        var winners = new List<ScratchCellBase>();
        foreach (var cell in cells.WinningCells)
        {
            winners.Add(CopyCell(WinNumTemplate));
            winners[^1].SetData(this, cell);
        }
        // The condition reads the list each time it is called, so a pool cell with 11 wins only
        // once a winning cell with 11 is uncovered.
        foreach (var cell in cells.PoolCells)
            CopyCell(NormalCellTemplate).SetData(this, cell, () => IsUncoveredWinner(winners, cell.Number));
    }
}
