using System.Collections;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Effects;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Items;

/// <summary>
/// A multicolour piece. It destroys all pieces of one colour, or the whole board if it's swapped with another multicolour piece.
/// </summary>
public sealed class ItemMulticolor : Item
{
    private const float StepTime = 0.1f;

    public Template? LightningTemplate;

    /// <summary>Whether this piece was swapped on a square with jelly. If so, its effect spreads the jelly.</summary>
    private bool jellySpread;

    /// <summary>The colour that this piece destroys when another piece triggers it, or null if none has been chosen.</summary>
    private int? aim;

    public override void Check(Item item1, Item? item2)
    {
        jellySpread = item1.square?.type == SquareTypes.JellyBlock || item2?.square?.type == SquareTypes.JellyBlock;
        if (item2 is null || !item2.Combinable && item2.currentType != ItemsTypes.MULTICOLOR) return;
        PostponeMoveEnd();
        switch (item2.currentType)
        {
            case ItemsTypes.NONE:
                destroying = true;
                DestroyColor(item2.color);
                item2.DestroyItem();
                break;
            case ItemsTypes.MULTICOLOR:
                destroying = true;
                DestroyDoubleMulticolor();
                break;
            case ItemsTypes.MARMALADE or ItemsTypes.PACKAGE or ItemsTypes.VERTICAL_STRIPED or ItemsTypes.HORIZONTAL_STRIPED:
                destroying = item2.currentType != ItemsTypes.MARMALADE;
                Manager.StartRoutine(SetTypeByColor(item2));
                break;
        }
    }

    /// <summary>Destroys all pieces of a neighbour's colour, because another piece has triggered this one.</summary>
    public override void Destroy(Item item1, Item? item2)
    {
        PostponeMoveEnd();
        if (item2 is null && (aim ?? FindNearbyColor()) is { } found) DestroyColor(found);
        else SmoothDestroy();
    }

    /// <summary>Destroys all pieces of a colour, except those that are still entering the board.</summary>
    public void DestroyColor(int color)
    {
        SoundBase.Instance?.PlayOneShot(SoundBase.Instance.colorBombExpl);
        var struck = field!.GetItemsByColor(color);
        struck.RemoveAll(item => item == this || item.destroying || item.JustCreatedItem);
        if (struck.Count == 0)
        {
            SmoothDestroy();
            return;
        }
        var positions = struck.ConvertAll(item => item.Transform.Position);
        foreach (var item in struck)
        {
            CreateLightning(item);
            item.DestroyItem(explodedItem: this, explEffect: true);
        }
        ReportDestroyedPieces(positions);
        Manager.FindMatches();
        SmoothDestroy();
    }

    internal void ChooseTargetColor() => aim = FindNearbyColor();

    protected override void InitItem()
    {
        base.InitItem();
        aim = null;
    }

    private static void PostponeMoveEnd() => DestroyingPipeline.Instance!._DestoryTime = World.Current.Time.Now;

    private static void ReportDestroyedPieces(List<Vector3> piecePositions)
    {
        PostponeMoveEnd();
        DestroyingPipeline.Instance!.ReportRemovedGroup(
            piecePositions.Count + 1, isAddStep: false, hasSpecialEffect: false, default, piecePositions);
    }

    private int? FindNearbyColor()
    {
        ReadOnlySpan<Square?> neighbors = [square?.GetNeighborTop(), square?.GetNeighborBottom(), square?.GetNeighborLeft()];
        foreach (var neighbor in neighbors)
            if (neighbor?.Item is { BoardColor: >= 0 and <= 9 } item) return item.color;
        return field!.GetItems().Find(item => item.BoardColor is >= 0 and <= 9)?.color;
    }

    private void DestroyDoubleMulticolor()
    {
        var struck = field!.GetItems(nonDestroying: true);
        if (struck.Count > 0)
        {
            SoundBase.Instance?.PlayOneShot(SoundBase.Instance.colorBombExpl);
            ReportDestroyedPieces(struck.ConvertAll(item => item.Transform.Position));
            foreach (var item in struck)
            {
                item.globalExplEffect = true;
                if (item is ItemMarmalade marmalade) marmalade.noMarmaladeLaunch = true;
                CreateLightning(item);
                // Other multicolour pieces only disappear, because no pieces are left for them to destroy.
                if (item.currentType == ItemsTypes.MULTICOLOR) item.SmoothDestroy();
                else item.DestroyItem(explodedItem: this);
            }
            Manager.levelData?.targetObject?.CheckItems(struck);
        }
        SmoothDestroy();
    }

    /// <summary>Gives the effect of the swapped special piece to all pieces of its colour, then destroys them.</summary>
    private IEnumerator SetTypeByColor(Item specialPiece)
    {
        var (kind, color) = (specialPiece.currentType, specialPiece.color);
        var marker = new SceneObject("marker");
        var chosen = field!.GetItemsByColor(color).FindAll(item => item.currentType == ItemsTypes.NONE && item != this);
        specialPiece.DestroyItem();
        for (var i = 0; i < chosen.Count; i++)
        {
            var item = chosen[i];
            if (!item.IsAlive() || !item.Object.IsActiveInTree) continue;
            if (jellySpread) item.square?.SetType(SquareTypes.JellyBlock, 1, SquareTypes.NONE, 1);
            item.nextType = kind is ItemsTypes.VERTICAL_STRIPED or ItemsTypes.HORIZONTAL_STRIPED
                ? ItemsTypes.VERTICAL_STRIPED + i % 2
                : kind;
            item.GetMarmaladeTarget = marker;
            CreateLightning(item);
            PostponeMoveEnd();
            if (i % 2 == 1) yield return Wait.Seconds(StepTime);
        }
        yield return Wait.Seconds(StepTime);
        marker.Destroy();
        if (kind == ItemsTypes.MARMALADE) Manager.FindMatches();
        DestroyColor(color);
    }

    private void CreateLightning(Item targetPiece) =>
        LightningTemplate?.CreateObject().Get<Lightning>()?.SetLight(Transform.Position, targetPiece.Transform.Position);
}
