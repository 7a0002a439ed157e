using System.Collections;

namespace Mellowfig.Scripts.Core;

/// <summary>Whether pieces may be dragged, and what ends a level.</summary>
public sealed partial class LevelManager
{
    private const float BlockTime = 3;

    private bool dragBlocked;
    private Routine? resetBlockRoutine;

    /// <summary>A move is being played. A block that nobody lifts ends by itself.</summary>
    public bool DragBlocked
    {
        get => dragBlocked;
        internal set
        {
            dragBlocked = value;
            resetBlockRoutine?.Stop();
            resetBlockRoutine = value ? StartRoutine(ResetBlock()) : null;
        }
    }

    /// <summary>All lies still and only has to stay so for a moment: who takes hold of a piece now can move it right after.</summary>
    private bool IsSettling => findMatchesStarted && IsStopFallingActual() && GetCombineCount() == 0;

    /// <summary>No move is left, and colours are never mixed anew.</summary>
    internal bool noTip { get; private set; }

    /// <summary>Between two teams the server counts the moves and decides; a level alone ends by its targets.</summary>
    public void CheckWinLose()
    {
        if (levelData is not { } level) return;
        if (level.limit < 1)
        {
            level.limit = 0;
            gameStatus = level.IsTotalTargetReached() ? GameState.PreWinAnimations : GameState.PreFailed;
        }
        else if (level.IsTotalTargetReached() && !level.WaitForMoveOut())
        {
            gameStatus = GameState.PreWinAnimations;
        }
        else if (fieldBoards.Count >= 2 && (level.IsTargetReachedSublevel() || noTip && level.GetField().switchSublevelNoMatch))
        {
            noTip = false;
            gameStatus = GameState.ChangeSubLevel;
        }
    }

    private IEnumerator ResetBlock()
    {
        yield return Wait.Seconds(BlockTime);
        while (findMatchesStarted) yield return null;
        dragBlocked = false;
    }
}
