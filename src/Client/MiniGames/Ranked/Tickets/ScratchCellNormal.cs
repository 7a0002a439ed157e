using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A cell of a scratch ticket with a number, and the prize for it if the number wins.</summary>
public sealed class ScratchCellNormal : ScratchCellBase
{
    public Text NumberText;
    public Text CoinText;

    protected override void Show(CardCell cell) => (NumberText.Value, CoinText.Value) = ($"{cell.Number:D2}", $"{cell.Coins}");
}
