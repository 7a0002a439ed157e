using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A number that wins.</summary>
public sealed class ScratchCellWinNumber : ScratchCellBase
{
    public Text WinNumberText;

    protected override void Show(CardCell cell) => WinNumberText.Value = $"{cell.Number:D2}";
}
