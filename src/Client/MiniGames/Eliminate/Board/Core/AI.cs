using System.Collections;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts;

/// <summary>Looks for a move while the board rests, and shows it to players who hesitate.</summary>
public sealed partial class AI : SingletonOnce<AI>
{
    private const float SearchDelay = 1;
    private const float TipDelay = 1;

    private Routine? search;
    private List<Item> shown = [];

    private static LevelManager Manager => LevelManager.Instance!;

    /// <summary>The player is on the way out of the game.</summary>
    private static bool HasLeft => SubGameManager.CheckNull() || LevelManager.Instance is null;

    private static bool IsOthersTurn => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.IsSelfCurrentPlay() == false;

    public void StartSearch()
    {
        search?.Stop();
        search = StartRoutine(CheckPossibleCombines());
    }

    /// <summary>The pieces stand still again.</summary>
    public void HideTip()
    {
        search?.Stop();
        SetIdle(true);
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
        // A hint is of use to those who can move.
        while (!HasLeft && IsOthersTurn) yield return null;
        yield return Wait.Seconds(TipDelay);
        if (HasLeft
            || Manager.DragBlocked
            || Manager.findMatchesStarted
            || tip.Exists(item => !item.IsAlive() || !item.Object.IsActiveInTree))
            yield break;
        shown = tip;
        SetIdle(false);
        // Who lets the turn pass needs it again in the next one.
        while (!HasLeft && !IsOthersTurn) yield return null;
        if (HasLeft) yield break;
        SetIdle(true);
        search = StartRoutine(CheckPossibleCombines());
    }

    private void SetIdle(bool isIdle)
    {
        foreach (var item in shown)
            if (item.IsAlive()) item.anim?.SetBool("package_idle", isIdle);
    }
}
