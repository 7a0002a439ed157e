/*
 * Shows a cell's number padded to two digits, so 7 appears as 07.
 */
using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

public sealed class ScratchCellNumber : ScratchCellBase
{
    public Text NumberText;

    protected override void Show(CardCell cell) => NumberText.Value = $"{cell.Number:D2}";
}
