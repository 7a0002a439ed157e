using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A number and what it would bring.</summary>
public sealed class ScratchCellNormal : ScratchCellBase
{
    public Text NumberText;
    public Text CoinText;

    protected override void Show(CardCell cell) => (NumberText.Value, CoinText.Value) = ($"{cell.Number:D2}", $"{cell.Coins}");
}
