namespace Client;

public sealed partial class GameManager
{
    /// <summary>From the edge of a pile to what lies in its middle.</summary>
    private const float PileDepth = 1.5f;

    /// <summary>Goes to a thing and picks it up; whoever carries one throws it first.</summary>
    [Tap(Global.TAG_PuzzleThing)]
    private void OnClickPuzzleThing(SceneObject thing)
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
        }, PileDepth);
    }
}
