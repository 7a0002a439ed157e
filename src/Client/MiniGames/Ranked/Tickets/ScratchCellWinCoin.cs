using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>The prize of a row.</summary>
public sealed class ScratchCellWinCoin : ScratchCellBase
{
    public Text WinCoinText;

    protected override void Show(CardCell cell) => WinCoinText.Value = $"{cell.Coins}";
}
