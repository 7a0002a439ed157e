/*
 * Clears whole lines of the board, chosen by how the piece was triggered. Destroy runs DestroyLine
 * for the piece's own row or column. On a swap, Check handles another striped piece or a package
 * here, and passes multicolour and marmalade pieces the swap through their own Check. The
 * line-clearing methods all end up in Burst, which strikes the pieces and then the empty squares.
 */
using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Items;

/// <summary>A striped piece, which destroys all pieces in its row or column.</summary>
public sealed class ItemStriped : Item
{
    private const float LineTime = 0.2f;
    private const float BlastDelay = 0.1f;

    private bool IsHorizontal => currentType == ItemsTypes.HORIZONTAL_STRIPED;

    public override void Check(Item item1, Item? item2)
    {
        if (item2 is null) return;
        if (IsStriped(item2)) CheckStripes(item1, item2);
        else if (item2.currentType == ItemsTypes.PACKAGE) Manager.StartRoutine(CheckStripePackage(item1, item2));
        else if (item2.currentType is ItemsTypes.MULTICOLOR or ItemsTypes.MARMALADE) item2.Check(item2, item1);
    }

    public override void Destroy(Item item1, Item? item2) => StartRoutine(DestroyLine());

    private static bool IsStriped(Item item) => item.currentType is ItemsTypes.VERTICAL_STRIPED or ItemsTypes.HORIZONTAL_STRIPED;

    private IEnumerator DestroyLine()
    {
        var place = square!;
        // Burst skips this piece and hits blocks only on empty squares, so the piece's own block
        // is damaged here.
        place.DestroyBlock();
        SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.strippedExplosion);
        Manager.StripedShow(Object, IsHorizontal);
        Burst(
            IsHorizontal ? Manager.GetRow(place) : Manager.GetColumn(place),
            IsHorizontal ? Manager.GetRowSquare(place.row) : Manager.GetColumnSquare(place.col));
        yield return Wait.Seconds(LineTime);
        DestroyBehaviour();
    }

    /// <summary>Destroys a row and a column, because two striped pieces were swapped.</summary>
    private void CheckStripes(Item item1, Item item2)
    {
        // Both pieces are marked before the burst, so that searches which skip destroying pieces,
        // such as a marmalade's, pass them over.
        item1.destroying = item2.destroying = true;
        SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.strippedExplosion);
        Manager.StripedShow(Object, horizontal: false);
        Manager.StripedShow(Object, horizontal: true);
        // Union keeps the crossing square only once: a row and a column of 9 squares give 17, not
        // 18.
        List<Square> squares = [.. Manager.GetRowSquare(square!.row).Union(Manager.GetColumnSquare(square.col))];
        Burst([.. squares.Select(one => one.Item).OfType<Item>()], squares);
        Manager.levelData?.targetObject?.CheckItems([item1, item2]);
        item2.DestroyBehaviour();
        item1.DestroyBehaviour();
    }

    /// <summary>Destroys three rows and three columns, because a striped piece was swapped with a package.</summary>
    private IEnumerator CheckStripePackage(Item striped, Item package)
    {
        var squares = new List<Square>();
        var isHorizontal = true;
        foreach (var neighbor in Manager.GetSquaresAroundSquare(package.square!))
        {
            // Except drops squares that earlier neighbours have added, and ToList finishes the
            // query before AddRange changes the list it reads. For a package in the middle of a
            // full 9 by 9 board, this gathers 45 squares (27 + 27 - 9).
            squares.AddRange(Manager.GetRowSquare(neighbor.row).Union(Manager.GetColumnSquare(neighbor.col)).Except(squares).ToList());
            Manager.StripedShow(neighbor.Object, isHorizontal);
            isHorizontal = !isHorizontal;
        }
        striped.destroying = package.destroying = true;
        yield return Wait.Seconds(BlastDelay);
        // The pieces are read after the delay, so the blast strikes whatever stands on the squares
        // by then.
        Burst([.. squares.Select(neighbor => neighbor.Item).OfType<Item>()], squares);
        SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.explosion2);
        Manager.levelData?.targetObject?.CheckItems([striped, package]);
        striped.DestroyBehaviour();
        package.DestroyBehaviour();
        Manager.FindMatches();
    }

    private void Burst(List<Item> items, List<Square> squares)
    {
        DestroyingPipeline.Instance!._DestoryTime = World.Time.Now;
        if (squares.Exists(one => one.type == SquareTypes.JellyBlock)) Manager.levelData?.targetObject?.CheckSquares(squares);
        foreach (var item in items)
            if (item != this) item.DestroyItem(explodedItem: this);
        // Squares that still hold a piece are left to that piece's DestroyItem.
        foreach (var one in squares)
            if (one.Item is null) one.DestroyBlock();
    }
}
