using System.Collections;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>New colours for pieces that would match by themselves.</summary>
public sealed partial class FieldBoard
{
    /// <summary>Every plain piece takes the next colour of the server's seed.</summary>
    public void RegenItems()
    {
        foreach (var square in squaresArray)
            if (square is { Item.currentType: ItemsTypes.NONE } && square.CanGoInto())
                square.Item.Get<IColorableComponent>()?.RandomizeColor();
    }

    /// <summary>Colours the pieces of all matches anew.</summary>
    /// <returns>Whether there were any.</returns>
    internal bool RecolorMatches()
    {
        var groups = Manager.CombineManager.GetCombines(this, out var found);
        // Blocks are matches where they earn something.
        if (Manager.levelData!.enableMarmalade && AI.Instance?.GetMarmaladeCombines() is { } block) found.Add(block);
        var pieces = groups.Concat(found).SelectMany(group => group.items).Distinct().ToList();
        foreach (var piece in pieces) piece.Get<IColorableComponent>()?.RandomizeColor();
        return pieces.Count > 0;
    }

    private IEnumerator DeleteMatches()
    {
        while (!Manager.IsStopFalling()) yield return null;
        while (RecolorMatches()) yield return null;
        Manager.gameStatus = GameState.WaitForPopup;
    }

    /// <summary>Two pieces of a fresh board become marmalades.</summary>
    private void CreateMarmalade()
    {
        for (var i = 0; i < 2; i++)
        {
            var plain = GetItems(nonDestroying: true).FindAll(item => item is { currentType: ItemsTypes.NONE, itemForEditor: null });
            if (plain.Count == 0 || SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>() is not { } game) return;
            var piece = plain[game.Draw(plain.Count)];
            var (square, color) = (piece.square!, piece.color);
            piece.Leave();
            square.GenItem(falling: false, ItemsTypes.MARMALADE, color, noAnim: true);
        }
    }
}
