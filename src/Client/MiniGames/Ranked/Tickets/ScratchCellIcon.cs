using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>A picture.</summary>
public sealed class ScratchCellIcon : ScratchCellBase
{
    public Image Icon;

    protected override void Show(CardCell cell) =>
        Util.LoadAndSetImageSprite(Icon, $"Assets/GameRes/Team/RankGame/Textures/Pattern{cell.IconId}.png");
}
