/*
 * Launches the piece's flying marmalades when it's destroyed, and keeps the piece until the last
 * of them has finished. Destroy starts CreateMarmalade once per InitItem; that routine calls
 * StartFly on each flight, waits, and then removes the piece through DestroyBehaviour. With
 * noMarmaladeLaunch set, Destroy starts no flights.
 */
using System.Collections;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Items;

/// <summary>A special piece that releases flying marmalades when it's destroyed. Each of them destroys a useful target.</summary>
public sealed class ItemMarmalade : Item
{
    public MarmaladeFly[] marmalades = [];

    private bool destroyStarted;

    /// <summary>Whether the piece disappears without releasing flying marmalades.</summary>
    internal bool noMarmaladeLaunch { get; set; }

    public override void Check(Item item1, Item? item2)
    {
        if (item2 is null) return;
        if (item2.currentType == ItemsTypes.MULTICOLOR) item2.Check(item2, item1);
        else if (item2.currentType != ItemsTypes.NONE) Destroy(item1, item2);
        Manager.FindMatches();
    }

    public override void Destroy(Item item1, Item? item2)
    {
        destroying = true;
        if (!noMarmaladeLaunch && !destroyStarted)
        {
            destroyStarted = true;
            StartRoutine(CreateMarmalade(item2?.currentType ?? ItemsTypes.NONE));
        }
        // The partner gets null as its own partner, so two swapped marmalades can't call each
        // other back and forth.
        if (item2 is ItemMarmalade) item2.Destroy(item2, null);
        else if (item2 is { Combinable: true }) item2.DestroyItem();
        else if (item2 is { currentType: ItemsTypes.MULTICOLOR }) item2.DestroyBehaviour();
        else if (noMarmaladeLaunch) DestroyBehaviour();
        square?.DestroyBlock();
    }

    protected override void InitItem()
    {
        destroyStarted = noMarmaladeLaunch = false;
        // A flight switches its object off when it ends, so a reused piece must switch them on
        // again.
        foreach (var flight in marmalades) flight.Object.IsActive = true;
        base.InitItem();
    }

    private IEnumerator CreateMarmalade(ItemsTypes itemsType)
    {
        var isJelly = square?.type == SquareTypes.JellyBlock || Manager.lastSwitchedItem?.square?.type == SquareTypes.JellyBlock;
        foreach (var flight in marmalades)
        {
            // A swapped package passes PACKAGE on to the targets, while a multicolour partner
            // gives NONE, a plain hit.
            var effect = itemsType is ItemsTypes.MULTICOLOR or ItemsTypes.MARMALADE or ItemsTypes.INGREDIENT ? ItemsTypes.NONE : itemsType;
            flight.StartFly(this, effect, isJelly, itemForEditor?.TargetMarmaladePositions ?? []);
        }
        // Setting the time in each frame holds back the end of the move while any flight is
        // active.
        while (marmalades.Any(flight => flight.Object.IsActive))
        {
            DestroyingPipeline.Instance!._DestoryTime = World.Time.Now;
            yield return null;
        }
        DestroyBehaviour();
    }
}
