using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A cell of a scratch ticket with one, two or three sevens, and the prize for them.</summary>
public sealed class ScratchCellSpecialNumber : ScratchCellBase
{
    public SceneObject SingleSeven;
    public SceneObject DoubleSeven;
    public SceneObject TripleSeven;
    public Text CoinText;

    protected override void Show(CardCell cell)
    {
        (SingleSeven.IsActive, DoubleSeven.IsActive, TripleSeven.IsActive) = (cell.Number == 7, cell.Number == 77, cell.Number == 777);
        CoinText.Value = $"{cell.Coins}";
    }
}
