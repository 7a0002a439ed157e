/*
 * Tracks what remains of one level target, starting from the level's entry or from a count of the
 * board. Callers lower the number through changeCount, while score targets are recalculated when
 * pieces or squares are checked. The two "reached" methods go through GetCountForSquares, which
 * recounts the board for FromLevel targets and otherwise returns count. For Destroy and Clear that
 * recount also overwrites count, so merely asking can change state.
 */
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Counts down to zero as players approach one of a match-three level's targets.</summary>
public sealed class TargetCounter
{
    /// <summary>
    /// Decides what a star target is measured in: points if the entry names a star, otherwise the
    /// number of stars earned.
    /// </summary>
    private readonly bool showScores;

    public TargetCounter(TargetLevel.Entry entry, TargetContainer level, LevelData data)
    {
        (targetLevel, extraObjects, NotFinishUntilMoveOut, most) = (level, entry.sprites, entry.NotFinishUntilMoveOut, entry.most);
        count = entry.count;
        if (IsTargetStars && entry.star > 0)
        {
            showScores = true;
            count = entry.star switch { 1 => data.star1, 2 => data.star2, _ => data.star3 };
        }
        // Runs after targetLevel and extraObjects are set, because the recount reads both. A
        // FromLevel count replaces the entry's number here.
        Savecount = preCount = count = GetCountForSquares(currentBoardOnly: false);
    }

    /// <summary>Number of points, pieces or squares that players still need.</summary>
    public int count { get; private set; }

    /// <summary>
    /// The starting amount, kept unchanged because OnCheckTarget subtracts progress from it.
    /// </summary>
    public int Savecount { get; }

    public int preCount { get; private set; }

    /// <summary>Sprites of the pieces or blocks that count towards this target.</summary>
    public IReadOnlyList<Sprite> extraObjects { get; }

    public Sprite? extraObject => extraObjects.Count > 0 ? extraObjects[0] : null;

    public TargetContainer targetLevel { get; }

    public CollectingTypes collectingAction => targetLevel.collectAction;

    public bool NotFinishUntilMoveOut { get; }

    public int most { get; }

    public bool IsTargetStars => targetLevel.name == TargetContainer.Stars;

    private static LevelManager? Manager => LevelManager.Instance;

    public bool CountsSprite(Sprite? sprite) => sprite is not null && extraObjects.Contains(sprite);

    /// <summary>
    /// Takes a signed change, so progress is negative. The result stops at zero: a count of 2
    /// changed by -3 becomes 0.
    /// </summary>
    public void changeCount(int delta)
    {
        preCount = count = Math.Max(0, count + delta);
        // While dragging is blocked no win check starts from here, even at zero.
        if (count == 0 && Manager is { DragBlocked: false } manager) manager.CheckWinLose();
    }

    public bool IsTotalTargetReached() => GetCountForSquares(currentBoardOnly: false) < 1;

    public bool IsTargetReachedSublevel()
    {
        // Such a target never holds back the switch to the next board, whatever its count.
        if (targetLevel.CanSwithSublevel) return true;
        // Here the board is done once no ingredient is left on it, even if count is still above
        // zero.
        if (collectingAction == CollectingTypes.ReachBottom && Manager?.field is { IngredientsByEditor: true } field
            && field.GetItems().All(item => item.currentType != ItemsTypes.INGREDIENT)) return true;
        return GetCountForSquares(currentBoardOnly: true) < 1;
    }

    /// <summary>Updates a score target after pieces have been removed.</summary>
    public void CheckTarget(IEnumerable<Item> removedItems)
    {
        foreach (var item in removedItems)
            if (item.IsAlive()) OnCheckTarget();
    }

    /// <summary>Updates the target after squares have been hit. Jelly on one of them spreads to the others.</summary>
    public void CheckTarget(IReadOnlyCollection<Square> hitSquares)
    {
        switch (collectingAction)
        {
            // Jelly spreads only if one of the hit squares already shows a target sprite, and only
            // empty squares are converted.
            case CollectingTypes.Spread when hitSquares.Any(
                square => square.GetSpriteRenderers().Any(renderer => CountsSprite(renderer.Sprite))):
                foreach (var square in hitSquares)
                    if (square.type == SquareTypes.EmptySquare) square.SetType(SquareTypes.JellyBlock, 1, SquareTypes.NONE, 1);
                break;
            case CollectingTypes.Destroy or CollectingTypes.ReachBottom:
                // Has an effect only on star targets, since OnCheckTarget ignores the others.
                OnCheckTarget();
                break;
        }
    }

    /// <summary>Removes the ingredients that have reached the bottom of the board.</summary>
    public void CheckBottom()
    {
        foreach (var square in Manager?.field?.GetBottomRow() ?? [])
        {
            // A piece that is still falling is left for a later call.
            if (square.Item is not { falling: false } item || !CountsSprite(item.GetSprite())) continue;
            OnCheckTarget();
            item.DestroyBehaviour();
        }
    }

    private void OnCheckTarget()
    {
        // Recalculated from the total instead of reduced step by step, so repeated calls give the
        // same result. A target of 5000 with a score of 3200 leaves 1800.
        if (IsTargetStars && Manager is { } manager) count = Math.Max(0, Savecount - (showScores ? manager.Score : manager.stars));
    }

    private int GetCountForSquares(bool currentBoardOnly)
    {
        if (targetLevel.setCount != SetCount.FromLevel) return count;
        switch (collectingAction)
        {
            case CollectingTypes.Destroy or CollectingTypes.Clear:
                // The stored count covers all boards even if the caller asked only about the
                // current one; the returned number respects the request.
                count = GetSquareTargetCount(currentBoardOnly: false);
                return GetSquareTargetCount(currentBoardOnly);
            case CollectingTypes.Spread: return GetSquareSpreadCount(currentBoardOnly);
            default: return count;
        }
    }

    /// <summary>
    /// Each marked object adds at most 1, and one without a renderer adds nothing.
    /// </summary>
    private int GetSquareTargetCount(bool currentBoardOnly) => World.Current.FindAll<TargetComponent>()
        .Where(target => !currentBoardOnly || target.field == Manager?.field)
        .Sum(target => target.Get<SpriteInWorld>() is { } renderer && CountsSprite(renderer.Sprite) ? 1 : 0);

    private int GetSquareSpreadCount(bool currentBoardOnly)
    {
        var all = Manager?.fieldBoards ?? [];
        // Without a current board, the count falls back to all boards.
        var counted = currentBoardOnly && Manager?.field is { } field ? [field] : all;
        // Available squares minus covered ones: 60 available and 45 showing a target sprite leave
        // 15. A square with several matching sprites counts once.
        return counted.Sum(Available)
            - counted.Sum(
                board => board.squaresArray.Count(square => square.GetSpriteRenderers().Any(renderer => CountsSprite(renderer.Sprite))));

        static int Available(FieldBoard board) => board.squaresArray.Count(square => square.IsAvailable());
    }
}
