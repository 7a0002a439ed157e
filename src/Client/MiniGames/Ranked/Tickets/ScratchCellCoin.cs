using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A cell of a scratch ticket that shows a prize.</summary>
public sealed class ScratchCellCoin : ScratchCellBase
{
    public Text CoinText;

    protected override void Show(CardCell cell) => CoinText.Value = $"{cell.Coins}";
}
