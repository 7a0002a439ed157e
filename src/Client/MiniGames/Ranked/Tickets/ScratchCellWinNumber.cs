using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A cell of a scratch ticket that shows a winning number.</summary>
public sealed class ScratchCellWinNumber : ScratchCellBase
{
    public Text WinNumberText;

    protected override void Show(CardCell cell) => WinNumberText.Value = $"{cell.Number:D2}";
}
