using System.Collections;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Level;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.System.Pool;

namespace Mellowfig.Scripts.Items;

/// <summary>Removes a piece from the match-three board, or replaces it with a special one.</summary>
public abstract partial class Item
{
    private const float ProtectionTime = 0.7f;
    private const float SmoothTime = 0.5f;
    private const int MostFinishBonuses = 5;

    private bool destroyRoutineStarted;

    /// <summary>Whether the piece is being removed from the board.</summary>
    public bool destroying { get; internal set; }

    /// <summary>Whether the piece is marked for removal.</summary>
    internal bool destroyNext { get; set; }

    internal bool globalExplEffect { get; set; }

    /// <summary>Removes the piece from the board. If wire covers its square, only the wire breaks.</summary>
    /// <param name="explodedItem">The special piece that hits this one, or null.</param>
    public void DestroyItem(bool particles = true, Item? explodedItem = null, bool explEffect = false)
    {
        if (!Object.IsActiveInTree) return;
        var isExposed = explodedItem is not null
            || GetMarmaladeTarget is { IsAlive: true, IsActive: true }
            || !dontDestroyForThisCombine && !needFall;
        if (square?.type == SquareTypes.WireBlock)
        {
            square.DestroyBlock();
            StopDestroy();
        }
        else if (!ActivateByExplosion || !isExposed)
        {
            StopDestroy();
        }
        else if (!destroying && (currentType != ItemsTypes.INGREDIENT || square?.nextSquare is null))
        {
            destroying = true;
            Manager.FindMatches();
            if (!destroyRoutineStarted) StartRoutine(ShowEffectsAndDestroy(particles, explodedItem, explEffect));
        }
    }

    public void StopDestroy() => destroying = destroyNext = destroyRoutineStarted = false;

    /// <summary>Plays the animation of a disappearing piece, then removes it.</summary>
    public void SmoothDestroy()
    {
        if (Object.IsActiveInTree) StartRoutine(AnimateAndRemove());
    }

    /// <summary>Removes the piece from the board, or replaces it with the multicolour piece that it has earned.</summary>
    public void DestroyBehaviour()
    {
        if (Object.IsActiveInTree) StartRoutine(RemoveOrReplace());
    }

    /// <summary>
    /// Replaces the piece with a multicolour piece if it has earned one. Returns the new piece, or null if nothing was replaced.
    /// </summary>
    public Item? ChangeType(bool dontDestroyForThisCombine = false, bool destroyBlock = true)
    {
        if (nextType != ItemsTypes.MULTICOLOR || square is not { } place) return null;
        if (Manager.gameStatus != GameState.PrepareGame) SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.appearStipedColorBomb);
        if (place.GenItem(falling: false, nextType, color) is not { } newPiece) return null;
        newPiece.dontDestroyForThisCombine = dontDestroyForThisCombine;
        place.Item = newPiece;
        if (destroyBlock) place.DestroyBlock();
        if (!destroying) RemoveFromBoard();
        return newPiece;
    }

    /// <summary>Removes the piece from the board at once and returns it to the pool.</summary>
    internal void RemoveFromBoard()
    {
        foreach (var one in field?.squaresArray ?? [])
            if (one.Item == this) one.Item = null;
        square = previousSquare = null;
        tutorialItem = false;
        nextType = ItemsTypes.NONE;
        DestroyingPipeline.Instance?.CheckDestroyItem(this);
        ObjectPooler.Instance?.PutBack(Object);
    }

    private IEnumerator ShowEffectsAndDestroy(bool showsParticles, Item? explodingItem, bool showsExplosion)
    {
        destroyRoutineStarted = true;
        if (explodingItem is not null) switchItem = explodingItem;
        if (showsExplosion || globalExplEffect) Manager.ShowEffect("Prefabs/Effects/Replace.prefab", Transform.Position, 1);
        if (showsParticles && (nextType == ItemsTypes.NONE || currentType != ItemsTypes.NONE))
            Splash(currentType == ItemsTypes.SPIRAL ? "FireworkSplashSpiral" : "FireworkSplash");
        Manager.levelData?.targetObject?.CheckItems([this]);
        yield return Wait.Step;
        Destroy(this, null);
    }

    private void Splash(string effectName)
    {
        if (ObjectPooler.Instance?.GetPooledObject(effectName) is not { } effect) return;
        effect.Transform.Position = Transform.Position with { Z = -1 };
        effect.Get<Effects.SplashParticles>()?.SetColor(colorable?.color ?? 0);
    }

    private IEnumerator AnimateAndRemove()
    {
        anim?.SetTrigger("destroy");
        if (currentType == ItemsTypes.MULTICOLOR) Splash("FireworkSplashMulticolor");
        yield return Wait.Seconds(SmoothTime);
        HideSprites(true);
        DestroyBehaviour();
    }

    private IEnumerator RemoveOrReplace()
    {
        if (nextType == ItemsTypes.MULTICOLOR)
        {
            while (currentType != ItemsTypes.PACKAGE && falling) yield return null;
            if (Manager.gameStatus != GameState.PreWinAnimations || ++Manager.finishBonusCounter < MostFinishBonuses)
                ChangeType(dontDestroyForThisCombine: true);
        }
        if (dontDestroyForThisCombine) StopDestroy();
        else RemoveFromBoard();
    }
}
