using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A prize.</summary>
public sealed class ScratchCellCoin : ScratchCellBase
{
    public Text CoinText;

    protected override void Show(CardCell cell) => CoinText.Value = $"{cell.Coins}";
}
