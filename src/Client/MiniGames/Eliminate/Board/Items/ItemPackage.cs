/*
 * Explodes once per InitItem and strikes the surrounding squares after a short swelling animation.
 * Destroy marks the piece and starts Burst, which does the damage, hides the sprites and finally
 * removes the piece. On a swap, Check leaves the work to the other special piece, or destroys both
 * packages.
 */
using System.Collections;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Items;

/// <summary>A package, a special piece that explodes and destroys all pieces around it.</summary>
public sealed class ItemPackage : Item
{
    private const float SwellTime = 0.35f;
    private const float BurstTime = 0.2f;
    private const float EndTime = 0.5f;
    private const float EffectTime = 5;

    private bool started;

    public override void Check(Item item1, Item? item2)
    {
        if (item2?.currentType is ItemsTypes.MULTICOLOR or ItemsTypes.MARMALADE
            or ItemsTypes.VERTICAL_STRIPED or ItemsTypes.HORIZONTAL_STRIPED)
        {
            item2.Check(item2, item1);
        }
        else if (item2 is { currentType: ItemsTypes.PACKAGE })
        {
            item1.Destroy(item1, item2);
            item2.Destroy(item2, item1);
        }
    }

    public override void Destroy(Item item1, Item? item2)
    {
        // A further call while Burst is running would add another blocker and a second explosion.
        if (started) return;
        // Stop other pieces from falling into the explosion.
        Object.Add<GameBlocker>();
        destroying = started = true;
        StartRoutine(Burst());
    }

    protected override void InitItem()
    {
        base.InitItem();
        started = false;
    }

    private IEnumerator Burst()
    {
        // The square is read before the first wait, so the blast stays centred there whatever
        // happens to the piece meanwhile.
        var place = square!;
        if (Manager.ShowEffect("Prefabs/Effects/_ExplosionAround.prefab", Transform.Position, EffectTime)
            ?.Get<Effects.ExplAround>() is { } push)
            push.item = this;
        anim?.SetTrigger("destroy");
        yield return Wait.Seconds(SwellTime);
        DestroyingPipeline.Instance!._DestoryTime = World.Time.Now;
        SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.explosion2);
        field!.DestroyItemsAround(place, this);
        if (place.type == SquareTypes.JellyBlock) Manager.levelData?.targetObject?.CheckSquares(Manager.GetSquaresAroundSquare(place));
        yield return Wait.Seconds(BurstTime);
        HideSprites(true);
        // The sprites vanish after 0.55 seconds (0.35 + 0.2), but the piece is removed only after
        // 1.05.
        yield return Wait.Seconds(EndTime);
        DestroyBehaviour();
    }
}
