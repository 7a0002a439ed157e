using System.Collections;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>Gives pieces on the match-three board new colours, and turns some of them into special pieces.</summary>
public sealed partial class FieldBoard
{
    /// <summary>Gives every plain piece the next colour from the server's random seed.</summary>
    public void RegenItems()
    {
        foreach (var square in squaresArray)
            if (square is { Item.currentType: ItemsTypes.NONE } && square.CanGoInto())
                square.Item.Get<IColorableComponent>()?.RandomizeColor();
    }

    /// <summary>Gives new colours to all pieces that form a match. Returns false if there were no matches.</summary>
    internal bool TryRecolorMatches()
    {
        var groups = Manager.CombineManager.GetCombines(this, out var found);
        // Blocks of two by two count as matches only in levels with marmalades.
        if (Manager.levelData!.enableMarmalade && AI.Instance?.GetMarmaladeCombines() is { } block) found.Add(block);
        var pieces = groups.Concat(found).SelectMany(group => group.items).Distinct().ToList();
        foreach (var piece in pieces) piece.Get<IColorableComponent>()?.RandomizeColor();
        return pieces.Count > 0;
    }

    private IEnumerator DeleteMatches()
    {
        while (!Manager.IsStopFalling()) yield return null;
        while (TryRecolorMatches()) yield return null;
        Manager.gameStatus = GameState.WaitForPopup;
    }

    /// <summary>Replaces two plain pieces of a new board with marmalades, which are special pieces.</summary>
    private void CreateMarmalade()
    {
        for (var i = 0; i < 2; i++)
        {
            var plain = GetItems(nonDestroying: true).FindAll(item => item is { currentType: ItemsTypes.NONE, itemForEditor: null });
            if (plain.Count == 0 || SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is not { } game) return;
            var piece = plain[game.Draw(plain.Count)];
            var (square, color) = (piece.square!, piece.color);
            piece.RemoveFromBoard();
            square.GenItem(falling: false, ItemsTypes.MARMALADE, color, noAnim: true);
        }
    }
}
