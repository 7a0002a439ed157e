using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A cell of a scratch ticket that shows a number, and the prize if that number wins.</summary>
public sealed class ScratchCellNormal : ScratchCellBase
{
    public Text NumberText;
    public Text CoinText;

    protected override void Show(CardCell cell) => (NumberText.Value, CoinText.Value) = ($"{cell.Number:D2}", $"{cell.Coins}");
}
