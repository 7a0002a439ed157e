using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Blocks;

/// <summary>Destroys the blocks on a square of the match-three board.</summary>
public partial class Square
{
    private const float ClearDelay = 1.5f;

    /// <summary>Number of the last round of matching in which this square was hit, so that it's hit only once per round.</summary>
    internal int destroyIteration { get; private set; }

    /// <summary>Destroys the top block on this square, and hits the blocks beside it.</summary>
    /// <param name="force">Whether to destroy the block even if it's marked as indestructible.</param>
    public void DestroyBlock(bool force = false)
    {
        if (destroyIteration == Manager.destroyLoop) return;
        destroyIteration = Manager.destroyLoop;
        if (GetSubSquare().undestroyable || cannotBeDestroy) return;
        if (GetSubSquare().canMoveIn) HitNeighbouringBlocks();
        if (item is { DestroyByNeighbour: true })
        {
            item.DestroyItem(particles: true);
            return;
        }
        if (subSquares.Count > 0 && !TryRemoveTopBlock(force)) return;
        CheckBigBlockCleared();
        if (!IsNone() && !IsObstacle() && item is not null && !item.IsAlive()) Item = null;
    }

    /// <summary>If the level requires players to clear the top block, checks shortly afterwards whether it's still covered.</summary>
    public void CheckBigBlockCleared()
    {
        if (GetSubSquare().isSquareToClear) StartRoutine(CheckClearTarget());
    }

    /// <summary>Returns whether this block is uncovered on all its squares.</summary>
    public bool IsCleared()
    {
        var covered = (mainSquare.field?.squaresArray ?? []).Where(square => square.subSquares.Contains(this)).ToList();
        return covered.Count > 0
            && covered.All(square => square.subSquares[^1] == this && square.item?.currentType != Items.ItemsTypes.SPIRAL);
    }

    private void HitNeighbouringBlocks()
    {
        foreach (var square in GetAllNeghborsCross())
        {
            var isHit = !square.GetSubSquare().canMoveIn
                || square.item is { DestroyByNeighbour: true } && item is not { DestroyByNeighbour: true };
            if (isHit) square.DestroyBlock();
        }
    }

    /// <summary>Removes the top block. Returns false if it can't be destroyed.</summary>
    private bool TryRemoveTopBlock(bool force)
    {
        var block = subSquares[^1];
        if (block.cannotBeDestroy && !force || type == SquareTypes.JellyBlock) return false;
        if (block.Get<TargetComponent>() is null)
        {
            SoundBase.Instance?.PlayOneShot(SoundBase.Instance.block_destroy);
            AnimateItems.Fly(block, Transform.Position);
        }
        Manager.levelData?.targetObject?.CheckSquares([block]);
        Manager.ShowPopupScore(block.score, Transform.Position, 0);
        Manager.Score += score;
        // A large block lies on several squares, so remove it from all of them.
        foreach (var square in field!.squaresArray)
        {
            if (!square.subSquares.Remove(block)) continue;
            square.type = square.subSquares.Count > 0 ? square.subSquares[^1].type : SquareTypes.EmptySquare;
            // Assign null again, because this makes empty squares at the edge of the board create a new piece.
            if (square.item is null && !square.IsObstacle()) square.Item = null;
        }
        block.Object.Destroy();
        return true;
    }

    private global::System.Collections.IEnumerator CheckClearTarget()
    {
        Manager.checkTarget = true;
        yield return Wait.Seconds(ClearDelay);
        var block = GetSubSquare();
        if (block.IsCleared())
        {
            foreach (var counter in Manager.levelData?.GetTargetsByAction(CollectingTypes.Clear) ?? [])
            {
                if (!counter.CountsSprite(GetSprite())) continue;
                block.Enabled = false;
                destroyIteration = 0;
                DestroyBlock(force: true);
            }
        }
        Manager.checkTarget = false;
    }
}
