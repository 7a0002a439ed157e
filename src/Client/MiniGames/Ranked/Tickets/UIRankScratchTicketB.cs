/*
 * Builds a ticket whose pool cells win by their own number, without looking at other cells.
 * SetData hides the four template cells, fills one of the two top cells, and then copies a normal
 * or special cell for each pool entry.
 */
using Card = DefProto.Scratch.Types.Card;

namespace Client;

/// <summary>A scratch ticket on which the numbers 7, 77 and 777 win. The cell at the top may also contain a prize.</summary>
public sealed class UIRankScratchTicketB : UIRankScratchTicketBase
{
    public ScratchCellCoin CoinCell;
    public ScratchCellIcon IconCell;
    public ScratchCellNormal NormalCellTemplate;
    public ScratchCellSpecialNumber SpecialCellTemplate;

    private protected override void SetData(Card card)
    {
        foreach (var template in new ScratchCellBase[] { CoinCell, IconCell, NormalCellTemplate, SpecialCellTemplate })
            template.Object.IsActive = false;
        if (card.Card2 is not { } cells) return;
        // A nonzero IconId makes the top cell a picture, which gets no win condition. With IconId
        // 0 it is a prize that wins unconditionally. If there is no top cell, both stay hidden.
        if (cells.WinningCells is { IconId: not 0 } picture) IconCell.SetData(this, picture);
        else if (cells.WinningCells is { } prize) CoinCell.SetData(this, prize, () => true);
        foreach (var cell in cells.PoolCells)
        {
            // The number decides both the look and the win: 77 gets the cell with sevens and wins,
            // while 17 gets a normal cell and doesn't.
            var isLucky = cell.Number is 7 or 77 or 777;
            ScratchCellBase scratchCell = isLucky ? CopyCell(SpecialCellTemplate) : CopyCell(NormalCellTemplate);
            scratchCell.SetData(this, cell, () => isLucky);
        }
    }
}
