using System.Collections;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts;

/// <summary>Looks for a possible move while the match-three board is at rest, and shows it to players who hesitate.</summary>
public sealed partial class AI : SingletonOnce<AI>
{
    private const float SearchDelay = 1;
    private const float TipDelay = 1;

    private Routine? search;
    private List<Item> shown = [];

    private static LevelManager Manager => LevelManager.Instance!;

    /// <summary>Whether the player has left the match-three game, so that the search must stop.</summary>
    private static bool HasLeft => SubGameManager.CheckNull() || LevelManager.Instance is null;

    private static bool IsOtherPlayersTurn => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.IsSelfCurrentPlay() == false;

    public void StartHintSearch()
    {
        search?.Stop();
        search = StartRoutine(CheckPossibleCombines());
    }

    /// <summary>Stops the search for a hint, and hides the current hint.</summary>
    public void HideTip()
    {
        search?.Stop();
        SetHintedPiecesIdle(true);
        shown = [];
    }

    private IEnumerator CheckPossibleCombines()
    {
        yield return Wait.Seconds(SearchDelay);
        while (!HasLeft && Manager.gameStatus is not (GameState.Playing or GameState.Tutorial or GameState.WaitForPopup)) yield return null;
        if (HasLeft || Manager.DragBlocked) yield break;
        var tip = FindMove();
        if (tip.Count == 0)
        {
            if (Manager.field?.GetItems().Exists(item => item.falling || item.destroying) == false) Manager.NoMatches();
            yield break;
        }
        // Show hints only during the player's own turn.
        while (!HasLeft && IsOtherPlayersTurn) yield return null;
        yield return Wait.Seconds(TipDelay);
        if (HasLeft
            || Manager.DragBlocked
            || Manager.findMatchesStarted
            || tip.Exists(item => !item.IsAlive() || !item.Object.IsActiveInTree))
            yield break;
        shown = tip;
        SetHintedPiecesIdle(false);
        // When the player's turn ends without a move, hide the hint and search again.
        while (!HasLeft && !IsOtherPlayersTurn) yield return null;
        if (HasLeft) yield break;
        SetHintedPiecesIdle(true);
        search = StartRoutine(CheckPossibleCombines());
    }

    private void SetHintedPiecesIdle(bool isIdle)
    {
        foreach (var item in shown)
            if (item.IsAlive()) item.anim?.SetBool("package_idle", isIdle);
    }
}
