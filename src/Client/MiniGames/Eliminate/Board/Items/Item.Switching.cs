/*
 * Plays a swap of two pieces from the announced coordinates to its outcome. SwitchDirectionServer
 * stores direction, neighbour square and partner in fields shared with the drag code, and
 * Switching works from them. It swaps the squares first, so that matches are found in the new
 * arrangement, and then lets the pieces glide. If MustSwapBack rejects the pair, squares and
 * pieces return and the server is told. Otherwise Check runs and the matched groups get IDs and
 * effects. Except after a swap of two special pieces, the routine then waits for the matched
 * pieces before it checks the targets and creates multicolour pieces.
 */
using System.Collections;
using DefProto;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.System.Combiner;
using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Items;

/// <summary>Swaps two pieces when the server announces a move, and swaps them back if this has no effect.</summary>
public abstract partial class Item
{
    /// <summary>
    /// Progress per second: at 5, a glide takes 1 / 5 = 0.2 seconds.
    /// </summary>
    private const float SwitchSpeed = 5;
    private const float InFront = -0.3f;
    private const int FrontOrder = 3;
    private const int LastPriority = 100;

    /// <summary>Plays a move that the server has announced.</summary>
    /// <param name="source">Column and row of this piece's square.</param>
    /// <param name="target">Column and row of the square to which this piece moves.</param>
    public void SwitchDirectionServer(Vector3 source, Vector3 target)
    {
        dragThis = false;
        // Only the direction is kept: a move from (3, 4) to (4, 4) gives (1, 0, 0).
        switchDirection = Maths.Normalize(target - source);
        if (field?.GetSquare((int)target.X, (int)target.Y) is not { } targetSquare) return;
        Manager.DragBlocked = true;
        neighborSquare = targetSquare;
        switchItem = targetSquare.Item;
        // The board runs the routine, since this piece may return to the pool before the routine
        // has finished.
        field.StartRoutine(Switching());
    }

    /// <summary>Nudges the piece in the direction in which it would fall.</summary>
    internal IEnumerator DirectionAnimation(Action onFinished)
    {
        const float Length = 0.5f;
        const float Width = 0.1f;
        for (var time = 0f; time < Length; time += World.Time.Delta)
        {
            if (square is null || falling || needFall || destroying || destroyNext || Manager.DragBlocked) break;
            // The callback runs in each frame after 0.05 seconds and once more at the end, so it
            // must tolerate repeated calls.
            if (time > 0.05f) onFinished();
            // Rises from 0 to 1 and falls back: 1 after 0.25 seconds, 0.5 after 0.375 seconds.
            var share = 1 - MathF.Abs(time / Length * 2 - 1);
            itemAnimTransform.Transform.LocalPosition = new Vector3(square.direction * Width * share, 0);
            yield return null;
        }
        itemAnimTransform.Transform.LocalPosition = default;
        onFinished();
    }

    private IEnumerator Switching()
    {
        if (switchDirection == default || neighborSquare is not { } targetSquare || square is not { } ownSquare
            || switchItem is not { } partner)
        {
            // There is no piece to swap with.
            ResetDrag();
            yield break;
        }
        SoundBase.Instance?.PlayOneShot(SoundBase.Instance.swap);
        SwapSquares(ownSquare, targetSquare, partner);
        // Either piece can complete a group in its new place, so both surroundings are searched.
        List<Combine> combines = [.. GetMatchesAround(), .. partner.GetMatchesAround()];
        var (start, end) = (ownSquare.Transform.Position, targetSquare.Transform.Position);
        // Beside a multicolour piece, only the piece that was moved glides; the partner keeps its
        // position until the outcome is known.
        var partnerStays = IsEitherOfType(partner, ItemsTypes.MULTICOLOR);
        foreach (var share in Glide())
        {
            Transform.Position = Vector3.Lerp(start, end, share) with { Z = start.Z + InFront };
            if (!partnerStays) partner.Transform.Position = Vector3.Lerp(end, start, share) with { Z = start.Z + Square.PieceDepth };
            yield return null;
        }
        if (MustSwapBack(partner, combines))
        {
            SwapSquares(targetSquare, ownSquare, partner);
            SoundBase.Instance?.PlayOneShot(SoundBase.Instance.wrongMatch);
            foreach (var share in Glide())
            {
                Transform.Position = Vector3.Lerp(end, start, share) with { Z = start.Z + InFront };
                partner.Transform.Position = Vector3.Lerp(start, end, share) with { Z = start.Z + Square.PieceDepth };
                yield return null;
            }
            // Must run while switchItem and neighborSquare are still set: it puts both pieces
            // exactly on their restored squares, then allows dragging again.
            ResetDrag();
            yield return null;
            ReportSwapBack();
            yield break;
        }
        // The glide leaves this piece at the front depth, and the partner may not have moved at
        // all, so both are now placed exactly.
        PlaceOnSquare(this, targetSquare);
        PlaceOnSquare(partner, ownSquare);
        (Manager.lastDraggedItem, Manager.lastSwitchedItem) = (this, partner);
        BonusesAnimation(partner);
        while (Manager.StopFall) yield return null;
        Check(this, partner);
        // Relies on lastDraggedItem and lastSwitchedItem, set above, because one of them receives
        // the group's effect.
        foreach (var combine in combines) AssignGroupIdAndEffect(combine);
        var isBonusPair = IsSpecial(this) && IsSpecial(partner);
        (switchDirection, switchItem, neighborSquare) = (default, null, null);
        if (!isBonusPair)
        {
            var matchedPieces = combines.SelectMany(combine => combine.items).ToList();
            Manager.FindMatches();
            yield return new WaitWhileDestroyPipeline(matchedPieces, new Delays { after = new WaitForSecCustom() }).Wait;
        }
        foreach (var counter in Manager.levelData?.GetTargetsByAction(CollectingTypes.ReachBottom) ?? []) counter.CheckBottom();
        // ChangeType skips pieces whose nextType isn't MULTICOLOR. The new pieces can't be
        // destroyed for 0.7 seconds.
        foreach (var piece in Manager.field?.GetItems(nonDestroying: true) ?? []) piece.ChangeType(dontDestroyForThisCombine: true);
    }

    /// <summary>Returns the progress of the swap animation for each frame, from 0 to 1.</summary>
    private IEnumerable<float> Glide()
    {
        var began = World.Time.Now;
        for (var share = 0f; share < 1;)
        {
            // The clock is read at each step, so callers must wait a frame between values.
            // Progress is eased: after 0.05 seconds, share is 0.25 and the result about 0.16. The
            // last value is exactly 1.
            share = Math.Min(1, World.Time.GetSecondsSince(began) * SwitchSpeed);
            yield return share * share * (3 - 2 * share);
        }
    }

    /// <summary>
    /// Updates the links between pieces and squares in both directions, but moves nothing on
    /// screen. To undo a swap, pass the squares in reverse order.
    /// </summary>
    private void SwapSquares(Square ownSquare, Square partnerSquare, Item partner)
    {
        square = partnerSquare;
        partner.square = ownSquare;
        partnerSquare.Item = this;
        ownSquare.Item = partner;
    }

    /// <summary>
    /// The order of the tests matters: the first two pairs go back even if they make a match, while
    /// any other pair with a match stays.
    /// </summary>
    private bool MustSwapBack(Item partner, List<Combine> matches)
    {
        if (ContainsBoth(partner, ItemsTypes.MULTICOLOR, ItemsTypes.INGREDIENT)
            || ContainsBoth(partner, ItemsTypes.MULTICOLOR, ItemsTypes.SPIRAL))
            return true;
        if (matches.Count > 0) return false;
        // Without a match, a PACKAGE and a plain piece go back here, but a MULTICOLOR and a plain
        // piece pass on to the next tests.
        if (!IsSwitchBonus(partner) && !IsEitherOfType(partner, ItemsTypes.MULTICOLOR)) return true;
        if (ContainsBoth(partner, ItemsTypes.TimeBomb, ItemsTypes.TimeBomb)) return true;
        return (IsBonus(this) || IsBonus(partner)) && !(CombinableWithBonus && partner.CombinableWithBonus);

        static bool IsBonus(Item piece) =>
            piece.currentType is not (ItemsTypes.NONE or ItemsTypes.TimeBomb or ItemsTypes.INGREDIENT or ItemsTypes.SPIRAL);
    }

    private bool IsSwitchBonus(Item partner)
    {
        if (IsEitherOfType(partner, ItemsTypes.MULTICOLOR))
            return Combinable || partner.Combinable || ContainsBoth(partner, ItemsTypes.MULTICOLOR, ItemsTypes.MULTICOLOR);
        return currentType != ItemsTypes.NONE
            && partner.currentType != ItemsTypes.NONE
            && !IsEitherOfType(partner, ItemsTypes.INGREDIENT)
            && Combinable
            && partner.Combinable;
    }

    /// <summary>
    /// Wider than IsBonus above: a TimeBomb or an INGREDIENT also counts if its CombinableWithBonus
    /// is true.
    /// </summary>
    private static bool IsSpecial(Item piece) => piece is { currentType: not ItemsTypes.NONE, CombinableWithBonus: true };

    private bool IsEitherOfType(Item partner, ItemsTypes type) => currentType == type || partner.currentType == type;

    /// <summary>
    /// The order of the pieces doesn't matter. If the same type is given twice, both pieces must
    /// have it.
    /// </summary>
    private bool ContainsBoth(Item partner, ItemsTypes firstType, ItemsTypes secondType) =>
        (currentType, partner.currentType) == (firstType, secondType) || (currentType, partner.currentType) == (secondType, firstType);

    /// <summary>
    /// Call this only after the squares have been swapped. It also adds the number of groups found
    /// to Manager.combo, so each extra call would count them again.
    /// </summary>
    private List<Combine> GetMatchesAround()
    {
        var around = Combine.ConvertToCombine(square!.FindMatchesAround());
        if (around.items.Count == 0) return [];
        // Distinct is needed because ToDictionary throws on duplicate keys.
        var found = Manager.CombineManager.CheckCombines(around.items.Distinct().ToDictionary(piece => piece, _ => around), [around]);
        Manager.combo += found.Count;
        return found;
    }

    /// <summary>Marks a group's pieces with a common ID, and assigns the group's special effect to the piece that was swapped.</summary>
    private static void AssignGroupIdAndEffect(Combine group)
    {
        foreach (var piece in group.items) piece.CombineId = Manager.CombineId;
        Manager.CombineId++;
        if (group.nextType == ItemsTypes.NONE) return;
        // The dragged piece takes precedence if both have the group's colour. If neither has it,
        // no piece receives the effect.
        if (Manager.lastDraggedItem?.color == group.color) Manager.lastDraggedItem.nextType = group.nextType;
        else if (Manager.lastSwitchedItem?.color == group.color) Manager.lastSwitchedItem.nextType = group.nextType;
    }

    /// <summary>Prepares the animation for a swap of two special pieces.</summary>
    private void BonusesAnimation(Item partner)
    {
        if (!Combinable || !partner.Combinable || !IsSpecial(this) || !IsSpecial(partner)) return;
        if (!IsEitherOfType(partner, ItemsTypes.MULTICOLOR)) Object.Add<GameBlocker>();
        // The lower number wins, and a tie goes to this piece. Without an ItemCombineBehaviour, a
        // piece counts as 100.
        var first = Priority(this) <= Priority(partner) ? this : partner;
        first.GetSpriteRenderer()?.Order = FrontOrder;

        static int Priority(Item piece) => piece.Get<ItemCombineBehaviour>()?.priority ?? LastPriority;
    }

    private static void ReportSwapBack()
    {
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is not { SCMatchThreeInfoData: { } info } game
            || game.IsSpectator())
            return;
        // Names the player whose turn it is, even if another player's client sends the report.
        var end = new MatchThree.Types.OperationEnd
        {
            OperationType = MatchThree.Types.OperationType.OtMoveBack,
            Player = new MatchThree.Types.Player { Uid = game.CurrentPlayerUiD },
        };
        GameService.Instance.OnCSMatchThreeOperationEnd(info.RoundId, game.OperationUid, end);
    }
}
