/*
 * Shows a cell as a picture, loading the pattern sprite whose file name ends in the cell's IconId.
 */
using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

public sealed class ScratchCellIcon : ScratchCellBase
{
    public Image Icon;

    protected override void Show(CardCell cell) =>
        Util.LoadAndSetImageSprite(Icon, $"Assets/GameRes/Team/RankGame/Textures/Pattern{cell.IconId}.png");
}
