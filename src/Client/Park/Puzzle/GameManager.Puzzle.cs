namespace Client;

public sealed partial class GameManager
{
    /// <summary>How much farther players can reach to pick up an item from the middle of a pile, in units.</summary>
    private const float PileReach = 1.5f;

    /// <summary>Lets the player walk to an item and pick it up. If they already carry one, they throw that one instead.</summary>
    [Tap(Global.TAG_PuzzleThing)]
    private void OnClickPuzzleItem(SceneObject thing)
    {
        var puzzle = EliminateDataManager.Instance;
        if (!puzzle.CanMove || selfPlayer is not { } self || thing.Parent?.Get<EliminateItem>() is not { IsInMiddle: false } item) return;
        if (puzzle.IsPickUpItem())
        {
            puzzle.Throw();
            self.Throw();
            return;
        }
        self.GoToTarget(thing.Get<Collider>()!, () =>
        {
            if (!item.IsAlive || item.IsInMiddle) return;
            EliminateRaycaster.Instance?.SetCurrentItemState(item);
            self.PickUp();
        }, PileReach);
    }
}
