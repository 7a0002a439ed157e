using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System.Pool;
using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Blocks;

/// <summary>Creates the pieces on a square of the match-three board.</summary>
public partial class Square
{
    internal const float PieceDepth = -0.2f;

    private static readonly Vector3 PieceScale = new(0.649f, 0.649f, 1);

    /// <summary>Creates a new piece on this square.</summary>
    /// <param name="falling">Whether the piece falls onto the board from outside.</param>
    /// <param name="color">The piece's colour, or -1 for the next colour from the server's random seed.</param>
    /// <param name="squareBlockItem">The piece that the level's data contains for this square, or null.</param>
    public Item? GenItem(bool falling, ItemsTypes itemType, int color, ItemForEditor? squareBlockItem = null, bool noAnim = false)
    {
        if (IsNone() && !CanGoInto()) return null;
        if (GetPieceFromPool(falling, itemType, squareBlockItem, noAnim)?.Get<Item>() is not { } piece)
        {
            World.Log.Error($"there is no {itemType} in pool ");
            return null;
        }
        piece.Transform.LocalScale = PieceScale;
        piece.square = this;
        piece.field = field;
        if (color != -1) piece.Get<IColorableComponent>()?.SetColor(color);
        else piece.GenColor();
        piece.needFall = falling;
        var position = Transform.Position + new Vector3(0, 0, PieceDepth);
        if (!falling) piece.Transform.Position = position;
        // Don't occupy the square yet if pieces above can still fall into it.
        if (Manager.gameStatus is not (GameState.Playing or GameState.Tutorial) || !IsHaveFallingItemsAbove()) Item = piece;
        if (falling) piece.Transform.Position = position + new Vector3(GetReverseDirection() * (field?.squareHeight ?? 0), 0);
        piece.JustCreatedItem = falling;
        piece.needFall = falling;
        piece.StartFallingTo(piece.GenerateWaypoints(this));
        return piece;
    }

    private SceneObject? GetPieceFromPool(bool falling, ItemsTypes itemType, ItemForEditor? squareBlockItem, bool noAnim)
    {
        var pool = ObjectPooler.Instance;
        if (itemType != ItemsTypes.NONE)
        {
            var special = pool?.GetPooledObject(itemType.ToString());
            if (!noAnim) special?.Get<Item>()?.anim?.SetTrigger("bonus_appear");
            if (special is null && itemType == ItemsTypes.INGREDIENT)
                special = pool?.GetPooledObject(CurrentIngredientType == IngredientType.ingredient_01 ? "Ingredient1" : "Ingredient2");
            return special;
        }
        if (squareBlockItem is { ItemType: not ItemsTypes.NONE }) return pool?.GetPooledObject(squareBlockItem.ItemType.ToString());
        var level = Manager.levelData;
        var mayBeIngredient = level?.IsTargetByActionExist(CollectingTypes.ReachBottom) == true
            && !IsObstacle() && falling == field?.IngredientsByEditor
            && !(level.generateIngredientOnlyFromSpawner && level.SpawnerExits);
        return (mayBeIngredient ? GetIngredientItem() : null) ?? pool?.GetPooledObject("Item");
    }
}
