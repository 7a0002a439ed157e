using System.Collections;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.System;

namespace Mellowfig.Scripts.Core;

/// <summary>Recolours the pieces when no move is left, and shows in which direction they fall.</summary>
public sealed partial class LevelManager
{
    private const float BannerTime = 1;
    private const float HidingTime = 0.5f;
    private const float IdleTime = 3;
    private const int MaxRecolorings = 50;

    /// <summary>Banner that tells the players that no move is left.</summary>
    public SceneObject? NoMoreMatches;

    private Routine? idleRoutine;

    /// <summary>Whether to look for matches only among pieces that have just come onto the board.</summary>
    internal bool onlyFalling { get; private set; }

    /// <summary>Recolours the pieces because no move is left. If the level forbids this, checks whether the level is over.</summary>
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

    /// <summary>Recolours the pieces with the server's random seed, so that all clients get the same colours.</summary>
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
        for (var i = 0; i < MaxRecolorings && (i == 0 || AI.Instance?.FindMove().Count == 0); i++)
        {
            board.RegenItems();
            for (var j = 0; j < MaxRecolorings && board.TryRecolorMatches(); j++) continue;
        }
        foreach (var piece in board.GetItems(nonDestroying: true)) piece.anim?.SetTrigger("bonus_appear");
        DragBlocked = false;
        GameStatus = before;
        // Report the new colours to the server, unless the end of the current move will report them anyway.
        if (!findMatchesStarted) DestroyingPipeline.SendEnd();
    }

    /// <summary>Nudges the pieces every few seconds to show where they fall, if the board has more than one falling direction.</summary>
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
