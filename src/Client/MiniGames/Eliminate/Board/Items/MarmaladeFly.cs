/*
 * Runs one marmalade's flight from launch to impact. StartFly stores the owner and the effect,
 * claims a preferred target if one is available, and starts Fly. Fly rises, drifts to a point near
 * the centre of the board, then searches and glides until it arrives or gives up, and ReachItem
 * strikes and switches the object off, which the owner waits for. The claim is stored on the
 * target itself, so that flights choose different targets.
 */
using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Level;
using SimpleTweenFramework;

namespace Mellowfig.Scripts.Items;

/// <summary>A flying marmalade, which rises from the match-three board and destroys the most useful target.</summary>
public sealed class MarmaladeFly : Component
{
    private const float FlyTime = 0.4f;
    private const float SearchTime = 0.01f;
    private const float LongestSearch = 2;
    private const float WanderDistance = 3;
    private const float RisenSize = 1.5f;
    private const float FlyingSize = 1.2f;
    private const int InFront = 10;

    public Template? explosionTemplate;
    public SceneObject? particles;

    /// <summary>Length of each of the first two movements in a marmalade's flight, in seconds.</summary>
    public float animationTime = 0.3f;

    /// <summary>The first movement ends at the marmalade's position minus this vector.</summary>
    public Vector3 startDirection = new(0, -1, 0);

    private ItemMarmalade thisItem = null!;
    private ItemsTypes nextItemType;
    private bool setJelly;
    private int restOrder;
    private IMarmaladeTargetable? target;

    private static LevelManager Manager => LevelManager.Instance!;

    private IMarmaladeTargetable? TargetItem
    {
        get => target;
        set
        {
            // The old claim is cleared only if it's still this flight's, so another flight's claim
            // is never wiped.
            if (target?.GetMarmaladeTarget == Object) target.GetMarmaladeTarget = null;
            target = value;
            target?.GetMarmaladeTarget = Object;
        }
    }

    /// <summary>Sends the marmalade to a target.</summary>
    /// <param name="effect">Special effect that the target gets before it's destroyed, or <see cref="ItemsTypes.NONE"/>.</param>
    /// <param name="isJelly">Whether to put jelly on the target's square.</param>
    /// <param name="suggestedCells">Columns and rows of preferred targets.</param>
    public void StartFly(ItemMarmalade owner, ItemsTypes effect, bool isJelly, IReadOnlyList<Vector2> suggestedCells)
    {
        (thisItem, nextItemType, setJelly) = (owner, effect, isJelly);
        particles?.IsActive = true;
        Get<SpriteInWorld>()?.Order = InFront;
        // The first cell with an unclaimed piece wins. The claim is made at once, so when the
        // owner launches its flights in turn, the first takes the first free cell and the second
        // takes the next.
        foreach (var cell in suggestedCells)
            if (TargetItem is null && owner.field?.GetSquare(cell)?.Item is { GetMarmaladeTarget: null } piece) TargetItem = piece;
        StartRoutine(Fly());
    }

    protected override void OnCreate() => restOrder = Get<SpriteInWorld>()?.Order ?? 0;

    protected override void OnEnable() => particles?.IsActive = false;

    protected override void OnDisable()
    {
        // Releases the claim, so that other flights may choose the target if it's still there, and
        // returns the marmalade to its resting place and drawing order for the next launch.
        TargetItem = null;
        Get<SpriteInWorld>()?.Order = restOrder;
        Transform.ResetLocalTransform();
    }

    private static bool ArgItems(Item item) =>
        item is { ActivateByExplosion: true, needFall: false, falling: false, destroying: false, JustCreatedItem: false };

    private IEnumerator Fly()
    {
        var number = Array.IndexOf(thisItem.marmalades, this);
        foreach (var _ in Glide(Transform.Position - startDirection, animationTime, RisenSize, TweenType.EaseOutQuad))
            yield return null;
        // Calculate the angle from the piece's square, so that the flight looks the same on all clients.
        var angle = (thisItem.square?.col ?? 0) * 1.7f + (thisItem.square?.row ?? 0) * 2.9f + number * 2.1f;
        // The point lies 2.1 units (3 * 0.7) from the centre. Each flight of a piece is turned 2.1
        // radians, about 120 degrees, from the one before. For column 2, row 1 and flight 1, the
        // angle is 3.4 + 2.9 + 2.1 = 8.4 radians.
        var above = new Vector3(
            thisItem.field!.GetCenter() + new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * WanderDistance * 0.7f, Transform.Position.Z);
        foreach (var _ in Glide(above, animationTime, RisenSize, TweenType.EaseInOutQuad)) yield return null;
        // The counter grows by 0.01 per pass, whatever the pass really took, so giving up needs
        // about 200 passes rather than two seconds by the clock.
        for (var searched = 0f; ; searched += SearchTime)
        {
            // A target claimed in StartFly is kept while it's on the board; a search runs only
            // when there is none or it's gone.
            if (TargetItem is null || !IsOnBoard(TargetItem)) TargetItem = FindTarget();
            if (TargetItem is { } found)
            {
                var isLost = false;
                // The goal is read once per glide, while the target's presence is checked in every
                // frame. If it vanishes, the glide stops and the next pass searches from the
                // current position.
                var goal = found.GetSceneObject.Transform.Position with { Z = -1 };
                foreach (var _ in Glide(goal, FlyTime, FlyingSize, TweenType.EaseInOutBack))
                {
                    if (isLost = !IsOnBoard(found)) break;
                    yield return null;
                }
                if (!isLost) break;
            }
            else if (searched > LongestSearch)
            {
                // Give up, because there is nothing left to hit.
                break;
            }
            yield return Wait.Seconds(SearchTime);
        }
        ReachItem();
    }

    private IEnumerable<float> Glide(Vector3 destination, float duration, float endSize, TweenType easing)
    {
        // Moving the transform is a side effect of enumerating, so the caller must wait one frame
        // per step. Halfway through, the marmalade has turned 180 degrees and its size is midway
        // between the old and the new.
        var (start, before) = (Transform.Position, Transform.LocalScale);
        for (var age = 0f; age < duration; age += World.Time.Delta)
        {
            Transform.Position = start + (destination - start) * Easing.GetDistanceShare(easing, age / duration);
            Transform.LocalScale = Vector3.Lerp(before, new Vector3(endSize), age / duration);
            Transform.LocalAngles = new Vector3(0, 0, 360 * age / duration);
            yield return age;
        }
        // The loop ends before the share reaches 1, so the last stretch is set exactly here. A
        // caller that breaks off early leaves the marmalade where it is.
        Transform.Position = destination;
    }

    private static bool IsOnBoard(IMarmaladeTargetable candidate) => candidate.GetSceneObject is { IsAlive: true, IsActiveInTree: true };

    /// <summary>Returns the nearest target of the highest priority, or null if there is nothing to hit.</summary>
    private IMarmaladeTargetable? FindTarget()
    {
        // The groups are produced lazily, so a lower priority is queried only when the higher ones
        // have no usable candidate.
        foreach (var candidates in GetTargetsByPriority())
        {
            // Leaves out the owner, pieces already being destroyed, and targets claimed by another
            // flight. This flight's own claim doesn't count against a candidate.
            var found = candidates.Where(candidate => IsOnBoard(candidate) && candidate != thisItem && candidate.GetItem != thisItem
                && candidate is not Item { destroying: true }
                && (candidate.GetMarmaladeTarget is null || candidate.GetMarmaladeTarget == Object)).ToList();
            if (found.Count > 0)
                return found.MinBy(candidate => Vector3.DistanceSquared(candidate.GetSceneObject.Transform.Position, Transform.Position));
        }
        return null;
    }

    private IEnumerable<IEnumerable<IMarmaladeTargetable>> GetTargetsByPriority()
    {
        var board = thisItem.field!;
        var wanted = Manager.levelData?.GetFirstTarget(skipStars: true)?.name;
        // Without level data, wanted is null, which no type name equals, so this group is empty.
        yield return board.squaresArray.Where(
            square => square.type.ToString() == wanted && square.Item is { } item && ArgItems(item)).Select(square => square.Item!);
        yield return board.GetLonelyItemsOrCage().Where(ArgItems);
        if (setJelly)
        {
            yield return board.squaresArray
                .Where(square => square is { type: not (SquareTypes.NONE or SquareTypes.JellyBlock), Item.ActivateByExplosion: true })
                .Select(square => square.Item!);
        }
        // The candidate is the piece on the target piece's next square, not the target piece
        // itself.
        yield return board.GetItems()
            .Where(item => item is { Combinable: false } && item.Get<TargetScripts.TargetComponent>() is not null)
            .Select(item => item.square?.nextSquare?.Item)
            .OfType<Item>();
        // Only this group yields squares; the others yield pieces.
        yield return board.squaresArray.Where(
            square => square.IsObstacle() && square.IsHaveDestroybleObstacle() && square.type != SquareTypes.ChocoSpread);
        yield return board.GetItems().Where(item => item.ActivateByExplosion);
    }

    private void ReachItem()
    {
        // After a search that was given up there is no target, so nothing is struck, but the steps
        // below must still run or the owner would wait forever.
        if (TargetItem is { } found && IsOnBoard(found))
        {
            var place = found as Square ?? ((Item)found).square;
            // Destroy the obstacle first, because jelly can't be put on wire or solid blocks.
            if (found is Square) place?.DestroyBlock();
            if (setJelly) place?.SetType(SquareTypes.JellyBlock, 1, SquareTypes.NONE, 1);
            if (found is Item item)
            {
                // Only a plain piece takes on the effect; a special piece keeps its own kind.
                if (nextItemType != ItemsTypes.NONE && item.currentType == ItemsTypes.NONE) item.nextType = nextItemType;
                item.DestroyItem(explodedItem: thisItem);
            }
        }
        if (explosionTemplate?.CreateObject() is { } burst) burst.Transform.Position = Transform.Position;
        Manager.FindMatches();
        // This comes last, because it triggers OnDisable, which resets the position that the burst
        // above uses and drops the claim.
        Object.IsActive = false;
    }
}
