using System.Collections;

namespace Mellowfig.Scripts.Core;

/// <summary>Decides whether the player may drag pieces, and when a level ends.</summary>
public sealed partial class LevelManager
{
    private const float BlockTime = 3;

    private bool dragBlocked;
    private Routine? resetBlockRoutine;

    /// <summary>Whether the player can't drag pieces because a move is being played. A timer resets this if nothing else does.</summary>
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

    /// <summary>Whether a move is about to end. The player can already pick up a piece for the next one.</summary>
    private bool IsSettling => findMatchesStarted && IsStopFallingActual() && GetCombineCount() == 0;

    /// <summary>Whether no move is left, and this level doesn't allow the pieces to be recoloured.</summary>
    internal bool noTip { get; private set; }

    /// <summary>
    /// Ends the level if its targets are reached or no moves are left. In games between two teams, the server decides instead.
    /// </summary>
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
