using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Blocks;

/// <summary>A square of the match-three board, or a block that lies on a square.</summary>
public partial class Square : Component, IMarmaladeTargetable
{
    /// <summary>Points for destroying this block.</summary>
    public int score;

    /// <summary>The type of the square's top block, or of the block itself.</summary>
    public SquareTypes type = SquareTypes.EmptySquare;

    public bool canMoveIn = true;
    public bool canMoveOut = true;
    public bool cannotBeDestroy;
    public bool undestroyable;

    /// <summary>Number of columns and rows that a large block covers.</summary>
    public Vector2 sizeInSquares = Vector2.One;

    /// <summary>Whether this block is drawn in front of the square's piece.</summary>
    public bool aboveItem;

    private Item? item;
    private Square? owner;

    public int row { get; internal set; }

    public int col { get; internal set; }

    public FieldBoard? field { get; internal set; }

    /// <summary>The blocks on this square, from bottom to top.</summary>
    public List<Square> subSquares { get; } = [];

    /// <summary>The square on which this block lies, or this object itself if it's a square.</summary>
    internal Square mainSquare { get => owner ?? this; private set => owner = value; }

    internal bool isSquareToClear { get; private set; }

    [NotASetting]
    public SceneObject? GetMarmaladeTarget { get; set; }

    public SceneObject GetSceneObject => Object;

    public Item? GetItem => item;

    /// <summary>The piece on this square, or null if there is none.</summary>
    public Item? Item
    {
        get => item;
        internal set
        {
            item = value;
            if (value is not null) UpdateDrawingOrder(value);
            else if (isEnterPoint && Object.IsActiveInTree && Manager.gameStatus != GameState.RegenLevel) StartRoutine(CheckNullItem());
        }
    }

    private protected static LevelManager Manager => LevelManager.Instance!;

    public Square GetSubSquare() => subSquares.Count > 0 ? subSquares[^1] : this;

    public SpriteInWorld? GetSpriteRenderer() => GetSubSquare().Get<SpriteInWorld>();

    public Sprite? GetSprite() => GetSpriteRenderer()?.Sprite;

    public IEnumerable<SpriteInWorld> GetSpriteRenderers() =>
        (subSquares.Count > 0 ? subSquares : [this]).Select(square => square.Get<SpriteInWorld>()).OfType<SpriteInWorld>();

    public bool IsNone() => type == SquareTypes.NONE;

    public bool IsAvailable() => !IsNone() && !IsUndestroyable();

    public bool IsUndestroyable() => GetSubSquare().undestroyable;

    public bool CanGoInto() => GetSubSquare() is { canMoveIn: true, undestroyable: false };

    public bool CanGoOut() => GetSubSquare() is { canMoveOut: true, undestroyable: false };

    public bool IsObstacle() => !CanGoInto() || !CanGoOut();

    public bool IsFree() => !IsNone() && !IsObstacle();

    public bool IsHaveDestroybleObstacle() => GetSubSquare() is { undestroyable: false, canMoveIn: false };

    /// <summary>Returns whether this square is the end of the path on which pieces fall.</summary>
    public bool IsBottom() => orderInSequence == 0;

    public Vector2 GetPosition() => new(col, row);

    protected override void OnStart()
    {
        isSquareToClear = Manager.levelData?.GetTargetsByAction(TargetScripts.CollectingTypes.Clear).Exists(
            counter => counter.CountsSprite(Get<SpriteInWorld>()?.Sprite)) == true;
        if (mainSquare != this) return;
        Object.Name = $"Square_{col}_{row}";
        PlaceArrows();
    }

    /// <summary>Draws a piece in front of the blocks below it, and behind those that cover it.</summary>
    private void UpdateDrawingOrder(Item piece)
    {
        if (GetSpriteRenderer() is not { } top) return;
        var (pieceOrder, blockOrder) = (piece.GetSpriteRenderer()?.Order ?? 0, top.Order);
        if (!GetSubSquare().aboveItem)
        {
            if (pieceOrder <= blockOrder) piece.SetOrder(blockOrder + 1);
        }
        else if (pieceOrder >= blockOrder || subSquares.Count >= 2 && subSquares[^2].Get<SpriteInWorld>() is { } below
            && below.Order >= pieceOrder)
        {
            top.Order = blockOrder + 2;
            piece.SetOrder(blockOrder);
        }
    }
}
