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
    private const int MostMixes = 50;

    /// <summary>Says that no move is left.</summary>
    public SceneObject? NoMoreMatches;

    private Routine? idleRoutine;

    /// <summary>Only pieces that have just come in are looked at.</summary>
    internal bool onlyFalling { get; private set; }

    /// <summary>No move is left: the pieces take new colours, or the level ends.</summary>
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

    /// <summary>All clients do this at the end of the same move, with the same colours.</summary>
    private IEnumerator NoMatchesCor(Level.FieldBoard board)
    {
        var before = gameStatus;
        DragBlocked = true;
        SoundBase.Instance?.PlayOneShot(SoundBase.Instance.noMatch);
        NoMoreMatches?.IsActive = true;
        gameStatus = GameState.RegenLevel;
        yield return Wait.Seconds(BannerTime + HidingTime);
        NoMoreMatches?.IsActive = false;
        if (board != field) yield break;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerLevelLoaded);
        for (var i = 0; i < MostMixes && (i == 0 || AI.Instance?.FindMove().Count == 0); i++)
        {
            board.RegenItems();
            for (var j = 0; j < MostMixes && board.RecolorMatches(); j++) continue;
        }
        foreach (var piece in board.GetItems(nonDestroying: true)) piece.anim?.SetTrigger("bonus_appear");
        DragBlocked = false;
        GameStatus = before;
        // The server must know the new colours before the next move.
        if (!findMatchesStarted) DestroyingPipeline.SendEnd();
    }

    /// <summary>Nudges the pieces along their way, when not all fall the same one.</summary>
    private IEnumerator IdleItemsDirection()
    {
        while (field is { } board && board.squaresArray.Select(square => square.direction).Distinct().Count() > 1)
        {
            yield return Wait.Seconds(IdleTime);
            if (gameStatus != GameState.Playing || findMatchesStarted) continue;
            var groups = board.GetItems(nonDestroying: true)
                .GroupBy(item => item.square?.squaresGroup)
                .OrderByDescending(group => group.Key?.Max(square => square.orderInSequence) ?? 0);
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
