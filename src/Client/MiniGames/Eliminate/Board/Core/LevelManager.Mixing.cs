using System.Collections;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.System;

namespace Mellowfig.Scripts.Core;

/// <summary>New colours when no move is left, and hints of where pieces fall.</summary>
public sealed partial class LevelManager
{
    private const float BannerTime = 1;
    private const float HidingTime = 0.5f;
    private const float IdleTime = 3;

    /// <summary>Says that no move is left.</summary>
    public SceneObject? NoMoreMatches;

    private Routine? idleRoutine;

    /// <summary>Only pieces that have just come in are looked at.</summary>
    internal bool onlyFalling { get; private set; }

    public void NoMatches()
    {
        if (gameStatus != GameState.Playing || field is not { } board) return;
        if (board.fieldData?.noRegenLevel == true)
        {
            noTip = true;
            CheckWinLose();
        }
        else
        {
            StartRoutine(NoMatchesCor(board));
        }
    }

    private IEnumerator NoMatchesCor(Level.FieldBoard board)
    {
        DragBlocked = true;
        SoundBase.Instance?.PlayOneShot(SoundBase.Instance.noMatch);
        NoMoreMatches?.IsActive = true;
        gameStatus = GameState.RegenLevel;
        yield return Wait.Seconds(BannerTime);
        DragBlocked = true;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerLevelLoaded);
        yield return Wait.Seconds(HidingTime);
        NoMoreMatches?.IsActive = false;
        if (board != field) yield break;
        foreach (var piece in board.GetItems(nonDestroying: true)) piece.Hide(true);
        board.RegenItems();
        while (board.RecolorMatches()) yield return null;
        if (board != field) yield break;
        foreach (var piece in board.GetItems(nonDestroying: true))
        {
            piece.Hide(false);
            piece.anim?.Play("Appear");
        }
        DragBlocked = false;
        gameStatus = GameState.Playing;
        // Everybody's next move begins with the new colours.
        DestroyingPipeline.SendEnd();
    }

    /// <summary>Nudges the pieces along their way, when not all fall the same one.</summary>
    private IEnumerator IdleItemsDirection()
    {
        while (field is { } board && board.squaresArray.Select(square => square.direction).Distinct().Count() > 1)
        {
            yield return Wait.Seconds(IdleTime);
            if (gameStatus != GameState.Playing || findMatchesStarted) continue;
            var groups = board.GetItems(nonDestroying: true).GroupBy(item => item.square?.squaresGroup).OrderByDescending(group => group.Key?.Max(square => square.orderInSequence) ?? 0);
            foreach (var group in groups.ToList())
            {
                var isFinished = false;
                foreach (var item in group) StartRoutine(item.DirectionAnimation(() => isFinished = true));
                yield return Wait.Until(() => isFinished);
            }
            yield return Wait.Seconds(1);
        }
    }
}
