using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A cell of a scratch ticket that shows the prize for its row.</summary>
public sealed class ScratchCellWinCoin : ScratchCellBase
{
    public Text WinCoinText;

    protected override void Show(CardCell cell) => WinCoinText.Value = $"{cell.Coins}";
}
