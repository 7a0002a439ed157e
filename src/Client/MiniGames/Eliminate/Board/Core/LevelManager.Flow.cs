using System.Collections;
using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.System;
using Mellowfig.Scripts.System.Combiner;

namespace Mellowfig.Scripts.Core;

/// <summary>
/// Handles what follows a move: matching pieces disappear and others fall, until the board is at rest without new matches.
/// </summary>
public sealed partial class LevelManager
{
    private const float QuietTime = 0.3f;
    private const int ComboForPraise = 2;

    /// <summary>Initial speed of a falling piece. A value of 1 means 10 world units per second.</summary>
    public float startSpeed = 0.4f;
    public float acceleration = 3;
    public float topSpeed = 1.6f;
    public float waitAfterFall = 0.02f;

    /// <summary>Words of praise. One of them appears after a move that makes several matches.</summary>
    public SceneObject[] gratzWords = [];

    private bool checkMatchesAgain;
    private double _recordTime;

    internal bool findMatchesStarted { get; private set; }

    /// <summary>Number of the current round of matching and falling. A square is hit at most once per round.</summary>
    internal int destroyLoop { get; private set; } = 1;

    internal int combo { get; set; }

    internal List<GameBlocker> _stopFall { get; } = [];

    internal bool StopFall => _stopFall.Count > 0;

    /// <summary>Animations of destroyed blocks that are still falling off the board.</summary>
    internal List<AnimateItems> animateItems { get; } = [];

    /// <summary>Whether the board is still checking if a block has been cleared. The move can't end until then.</summary>
    internal bool checkTarget { get; set; }

    /// <summary>Looks for matches as soon as all pieces have landed.</summary>
    public void FindMatches()
    {
        if (findMatchesStarted) checkMatchesAgain = true;
        else field?.StartRoutine(FallingDown());
    }

    /// <summary>Returns whether no piece has moved for 0.3 seconds.</summary>
    public bool IsStopFalling()
    {
        if (!IsStopFallingActual())
        {
            _recordTime = World.Time.Now;
            return false;
        }
        return field is null || World.Time.Now - _recordTime > QuietTime;
    }

    internal float GetFallingSpeed(float secondsFalling) => MathF.Min(topSpeed, startSpeed + acceleration * secondsFalling);

    private IEnumerator FallingDown()
    {
        findMatchesStarted = true;
        (thrivingBlockDestroyed, combo) = (false, 0);
        AI.Instance?.HideTip();
        for (var pass = 1; ; pass++)
        {
            checkMatchesAgain = false;
            destroyLoop++;
            var markedPieces = (field?.GetItems(nonDestroying: true) ?? []).FindAll(item => item.destroyNext);
            if (markedPieces.Count > 0) yield return new WaitWhileDestroyPipeline(markedPieces, default).Wait;
            yield return new WaitWhileDestroying().Wait;
            while (StopFall) yield return null;
            yield return new WaitWhileFall().Wait;
            yield return new WaitWhileCollect().Wait;
            while (!IsStopFalling()) yield return null;
            if (field is not { } board) break;
            // New special pieces can't be destroyed at first. Allow it now, because they may be part of the next match.
            foreach (var item in board.GetItems()) item.dontDestroyForThisCombine = false;
            var groups = CombineManager.GetCombines(board).FindAll(group => group.items.Count > 0);
            if (groups.Count == 0 && board.GetEmptySquares().Count == 0 && !checkMatchesAgain) break;
            // Ignore matches in the first pass. They may be those of the player's swap, which are already being removed.
            if (pass >= 2) MarkForRemoval(groups);
            foreach (var square in board.squaresArray) square.CheckBigBlockCleared();
        }
        if (field is { fieldData.noRegenLevel: false } dead && AI.Instance?.FindMove().Count == 0)
            yield return StartRoutine(NoMatchesCor(dead));
        if (combo > ComboForPraise && gameStatus == GameState.Playing) ShowPraise();
        combo = 0;
        DragBlocked = findMatchesStarted = checkMatchesAgain = false;
        if (gameStatus != GameState.Playing) yield break;
        CheckPossibleCombines();
        while (animateItems.Count > 0 || checkTarget) yield return null;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateLevelManagerLevelTurnEnd);
        CheckWinLose();
    }

    private void ShowPraise()
    {
        if (gratzWords.Length == 0) return;
        var word = gratzWords[World.Random.Next(gratzWords.Length)];
        word.IsActive = false;
        word.IsActive = true;
    }

    /// <summary>Marks matching pieces for removal in the next pass.</summary>
    private void MarkForRemoval(List<Combine> groups)
    {
        foreach (var group in groups)
        {
            foreach (var item in group.items) item.CombineId = CombineId;
            CombineId++;
            combo++;
            if (group.nextType != ItemsTypes.NONE) ChooseSpecialPiece(group).nextType = group.nextType;
            foreach (var item in group.items) item.destroyNext = true;
        }
    }

    /// <summary>Returns the piece of a group from which the group's special effect starts. All clients must choose the same one.</summary>
    private static Item ChooseSpecialPiece(Combine group)
    {
        if (group.nextType == ItemsTypes.PACKAGE) return FindCrossingPiece(group);
        var row = group.items.GroupBy(item => item.square!.row).MaxBy(line => line.Count())!;
        var column = group.items.GroupBy(item => item.square!.col).MaxBy(line => line.Count())!;
        return column.Count() < row.Count() ? row.MinBy(item => item.square!.col)! : column.MinBy(item => item.square!.row)!;
    }

    /// <summary>Returns the piece at which the lines of a group cross.</summary>
    private static Item FindCrossingPiece(Combine group)
    {
        var crossings = group.items.GroupBy(item => item).Where(same => same.Count() > 1).Select(same => same.Key).ToList();
        if (crossings.Count == 0) return group.items[0];
        return crossings.Find(
            item => HasTwoBeside(item, -1, 0) || HasTwoBeside(item, 1, 0) || HasTwoBeside(item, 0, -1) || HasTwoBeside(item, 0, 1))
            ?? crossings[0];

        bool HasTwoBeside(Item item, int columns, int rows) => Has(item, columns, rows) && Has(item, columns * 2, rows * 2);

        bool Has(Item item, int columns, int rows) =>
            group.items.Exists(other => other.square!.col == item.square!.col + columns && other.square.row == item.square.row + rows);
    }
}
