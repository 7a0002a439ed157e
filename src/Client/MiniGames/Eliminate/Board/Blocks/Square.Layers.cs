/*
 * Builds the stack of blocks on a square from the level's data. Both SetType methods look up
 * templates with GetBlockTemplate and pass them to AddLayer, which copies them, appends them to
 * subSquares and sets the square's type to that of the top block. The list subSquares runs from
 * bottom to top, and other code relies on its last entry being the top block. Spirals are the
 * exception, as they are created as pieces and not as layers.
 */
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Blocks;

/// <summary>Adds blocks to a square of the match-three board, at the start of a level or during the game.</summary>
public partial class Square
{
    /// <summary>
    /// Distance between the centres of adjacent squares, used to centre large blocks.
    /// </summary>
    private const float BlockPitch = 1.95f;

    public bool IsTypeExist(SquareTypes blockType) => subSquares.Exists(block => block.type == blockType);

    /// <summary>Adds all blocks that the level's data contains for this square.</summary>
    public void SetType(SquareBlocks plan)
    {
        // Without a list of layers, the single block and obstacle fields describe the square.
        if (plan.blocks.Count == 0)
        {
            SetType(plan.block, plan.blockLayer, plan.obstacle, plan.obstacleLayer);
            return;
        }
        var depth = 0;
        for (var i = 0; i < plan.blocks.Count; i++)
        {
            var layer = plan.blocks[i];
            // Counts equal types in a row to choose the template: two sugar layers and then a wire
            // layer get the depths 0, 1 and 0. Depths beyond the last template reuse that one.
            depth = i > 0 && plan.blocks[i - 1].squareType == layer.squareType ? depth + 1 : 0;
            var templates = GetBlockTemplate(layer.squareType);
            if (templates.Count > 0) CreateSubblock(layer, templates[Math.Min(depth, templates.Count - 1)], i);
            else if (layer.squareType == SquareTypes.SpiralBlock) GenSpiral();
            if (type == SquareTypes.ChocoSpread) type = SquareTypes.NONE;
        }
    }

    /// <summary>Adds layers of a block, and layers of an obstacle on top of them.</summary>
    public void SetType(SquareTypes blockType, int blockLayerCount, SquareTypes obstacleType, int obstacleLayerCount)
    {
        var templates = GetBlockTemplate(blockType);
        var canAddBlock = type != blockType
            && type is not (SquareTypes.WireBlock or SquareTypes.SolidBlock or SquareTypes.NONE)
            && !IsTypeExist(blockType)
            && !IsUndestroyable();
        // Depends on the numeric order of SquareTypes, so moving a member there changes which
        // blocks can be added here.
        if (canAddBlock && blockType >= SquareTypes.SugarSquare)
        {
            var order = Get<SpriteInWorld>()?.Order ?? 0;
            for (var i = 0; i < Math.Min(blockLayerCount, templates.Count); i++)
                AddLayer(blockType, templates[i], new Vector3(0, 0, -0.01f), order + i);
        }
        // Runs even if the block was refused above.
        if (obstacleType != SquareTypes.NONE) CreateObstacle(obstacleType, obstacleLayerCount);
    }

    public void CreateObstacle(SquareTypes obstacleType, int layerCount)
    {
        if (obstacleType == SquareTypes.SpiralBlock)
        {
            GenSpiral();
            return;
        }
        var templates = GetBlockTemplate(obstacleType);
        for (var i = 0; i < Math.Min(layerCount, templates.Count); i++)
        {
            undestroyable = AddLayer(
                obstacleType, templates[i], new Vector3(0, 0, -0.5f), (GetSpriteRenderer()?.Order ?? 0) + 1).undestroyable;
        }
    }

    /// <summary>Puts a spiral on this square. A spiral is a piece that can't be matched.</summary>
    public void GenSpiral() => GenItem(falling: false, ItemsTypes.SPIRAL, -1);

    /// <summary>Returns the templates for the layers of a block, from bottom to top.</summary>
    private static List<SceneObject> GetBlockTemplate(SquareTypes blockType)
    {
        // Types without a prefab give an empty list, so callers must check the count before they
        // index it.
        if (blockType is SquareTypes.NONE or SquareTypes.EmptySquare
            || SubGameEliminate.Load<Template>($"Blocks/{blockType}.prefab") is not { } template)
            return [];
        return template.Original.Get<LayeredBlock>() is { layers.Length: > 0 } layered
            ? [.. layered.layers.Select(layer => layer.Object)]
            : [template.Original];
    }

    private void CreateSubblock(SquareTypeLayer layer, SceneObject template, int layerIndex)
    {
        // The square at originalPos must have received the block already, or nothing is added
        // here.
        if (layer.anotherSquare)
        {
            // A large block lies on several squares, which share one object.
            if (field?.GetSquare(layer.originalPos)?.subSquares.Find(block => block.type == layer.squareType) is not { } shared) return;
            // Adding the same object lets TryRemoveTopBlock find and remove it on each square it
            // covers.
            subSquares.Add(shared);
            type = shared.type;
            return;
        }
        var block = AddLayer(layer.squareType, template, default, (Get<SpriteInWorld>()?.Order ?? 0) + layerIndex);
        // A block of 1 by 2 squares counts as 2 by 1 when rotated. It then moves by (0.975, 0),
        // from the centre of its top left square to the middle of both.
        var size = layer.rotate ? new Vector2(block.sizeInSquares.Y, block.sizeInSquares.X) : block.sizeInSquares;
        block.Transform.LocalPosition = new Vector3((size.X - 1) * BlockPitch / 2, (size.Y - 1) * -BlockPitch / 2, 0);
        if (layer.rotate) block.Transform.LocalAngles = new Vector3(0, 0, -90);
        block.Object.Name = type.ToString();
        undestroyable = block.undestroyable;
    }

    private Square AddLayer(SquareTypes blockType, SceneObject template, Vector3 position, int drawingOrder)
    {
        var blockObject = template.CopyTo(Object);
        blockObject.IsActive = true;
        // A template with its own Square component keeps the settings made there, such as its
        // size.
        var block = blockObject.Get<Square>() ?? blockObject.Add<SubSquare>();
        block.type = blockType;
        block.field = field;
        block.mainSquare = mainSquare;
        blockObject.Transform.LocalPosition = position;
        blockObject.Transform.LocalScale = Vector3.One;
        blockObject.Get<SpriteInWorld>()?.Order = drawingOrder;
        Manager.levelData?.SetSquareTarget(blockObject, blockType, field);
        // Jelly lies below all other blocks.
        if (blockType == SquareTypes.JellyBlock) mainSquare.subSquares.Insert(0, block);
        else mainSquare.subSquares.Add(block);
        // Read from the list instead of blockType, because jelly inserted under sugar must leave
        // the type as sugar.
        type = mainSquare.subSquares[^1].type;
        return block;
    }
}
