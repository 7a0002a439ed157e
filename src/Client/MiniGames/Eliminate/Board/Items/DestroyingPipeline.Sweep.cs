/*
 * Plays out one queued group: it destroys the pieces in list order with the group's pauses between
 * them, then shows one special effect and reports the group. DestroyingPipelineCor steps through
 * Sweep, so the next group starts only after this one has finished. Positions and special types
 * are gathered along the way, because the later steps run when the pieces are gone.
 */
using System.Collections;
using Mellowfig.Scripts.Core;

namespace Mellowfig.Scripts.Items;

/// <summary>Removes one group of matching pieces from the board.</summary>
public sealed partial class DestroyingPipeline
{
    private const string Effects = "Assets/Art_MiniGame/Content/Eliminate/Effects/Prefabs/";
    private const float BlastTime = 1;
    private const float LineTime = 3;

    /// <summary>
    /// Set while Sweep runs. CheckDestroyItem leaves this group alone, because removing an entry
    /// during the foreach would make the loop throw.
    /// </summary>
    private DestroyBunch? current;

    /// <summary>Reports removed pieces to the server. Each piece sends a spark to the team that is damaged.</summary>
    /// <param name="isAddStep">Whether the player has earned an extra move.</param>
    internal void ReportRemovedGroup(
        int pieceCount, bool isAddStep, bool hasSpecialEffect, Vector3 groupPosition, List<Vector3> piecePositions)
    {
        if (Game is not { } game) return;
        // Spectators send no report, but the sparks below are still announced for them.
        if (!game.IsSpectator())
        {
            GameService.Instance.OnCSMatchThreeEliminate(
                game.OperationUid, game.DestoryTimes++, pieceCount, isAddStep, hasSpecialEffect, groupPosition);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.MatchThreeDestroyPos, piecePositions, game.CurrentPlayerUiD);
    }

    private IEnumerator Sweep(DestroyBunch bunch)
    {
        current = bunch;
        var positions = new List<Vector3>();
        var specials = new List<(ItemsTypes Type, Vector3 Place)>();
        LevelManager.Instance?.levelData?.targetObject?.CheckSquares(
            [.. bunch.items.Where(item => item.IsAlive()).Select(item => item.square?.GetSubSquare()).OfType<Blocks.Square>()]);
        if (bunch.delays.before is { } before) yield return before.Wait;
        foreach (var item in bunch.items)
        {
            if (item.IsAlive()) positions.Add(item.Transform.Position);
            if (bunch.delays.beforeevery?.Invoke() is { } beforeEvery) yield return beforeEvery.Wait;
            // Checked again, because the piece may have gone during the pause.
            if (item.IsAlive())
            {
                if (item.nextType != ItemsTypes.NONE) specials.Add((item.nextType, item.Transform.Position));
                item.DestroyItem();
            }
            if (bunch.delays.afterevery?.Invoke() is { } afterEvery) yield return afterEvery.Wait;
        }
        SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.burst);
        if (specials.Count > 0) ShowSpecialEffect(specials[^1].Type, specials, positions);
        // The count includes pieces that vanished before their turn, while positions doesn't. Of 5
        // positions, index 2 is sent as the group's place; with none, it is the zero vector.
        ReportRemovedGroup(
            bunch.items.Count, specials.Exists(special => special.Type == ItemsTypes.MULTICOLOR), specials.Count > 0,
            positions.ElementAtOrDefault(positions.Count / 2), positions);
        if (bunch.delays.after is { } after) yield return after.Wait;
        // Taken off the queue before the callback, because DestroyItems ignores pieces that a
        // queued group still holds.
        pipeline.Remove(bunch);
        current = null;
        bunch.callback?.Invoke();
    }

    private void ShowSpecialEffect(ItemsTypes type, List<(ItemsTypes Type, Vector3 Place)> specialPieces, List<Vector3> piecePositions)
    {
        // Find takes the first match: for VERTICAL_STRIPED, PACKAGE, VERTICAL_STRIPED, the last
        // entry sets the type, but the first sets the centre.
        var center = specialPieces.Find(special => special.Type == type).Place;
        switch (type)
        {
            case ItemsTypes.HORIZONTAL_STRIPED:
                SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.strippedExplosion);
                // IsInReach covers a column for this type, so the line is vertical: X comes from
                // the piece, Y from the middle of the board.
                LevelManager.Instance!.ShowEffectFromFullPath(
                    Effects + "LineVertical", center with { Y = LevelManager.Instance.field!.GetCenter().Y }, LineTime);
                break;
            case ItemsTypes.VERTICAL_STRIPED:
                SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.strippedExplosion);
                LevelManager.Instance!.ShowEffectFromFullPath(
                    Effects + "LineHorizontal", center with { X = LevelManager.Instance.field!.GetCenter().X }, LineTime);
                break;
            case ItemsTypes.PACKAGE:
                SoundBase.Instance?.PlayLimitSound(SoundBase.Instance.explosion2);
                foreach (var position in piecePositions)
                    LevelManager.Instance!.ShowEffectFromFullPath(Effects + "Blast2", position, BlastTime);
                Game?.ShakeCamera();
                break;
        }
    }
}
