/*
 * Fills the ranking rows from the sea battle's controller whenever a BoatingRankUpdate event
 * arrives. Enabling the component hides the rows first, so nothing shows until that event.
 */
namespace Client;

/// <summary>Shows the top three boats of the sea battle, and the player's own boat if it isn't among them.</summary>
public sealed class BoatRank : Component
{
    public BoatRankItem[] FirstThreeRankItems = [];
    public BoatRankItem? SelfRankItem;

    public void UpdateRank()
    {
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController is not { } sea
            || FirstThreeRankItems.Length == 0)
            return;
        // Limits the count to the array's length, and rows from this index on are hidden. With two
        // ranked boats, the third row disappears.
        var count = Math.Min(sea.InRankBoatCount, sea.BoatRanks.Length);
        var isSelfShown = false;
        for (var i = 0; i < FirstThreeRankItems.Length; i++)
        {
            FirstThreeRankItems[i].Object.IsActive = i < count;
            if (i >= count) continue;
            // Checks that the player has a boat first, so that an entry without a boat doesn't
            // match a missing one.
            var isSelf = sea.SelfBoat is { } own && sea.BoatRanks[i].boat == own;
            isSelfShown |= isSelf;
            FirstThreeRankItems[i].Show(sea.BoatRanks[i], isSelf, 0);
        }
        if (SelfRankItem is not { } row) return;
        row.Object.IsActive = !isSelfShown && sea.SelfBoat is { IsDeath: false };
        // Searches just the ranked entries. The index counts from 0, so index 4 is shown as rank
        // 5.
        var place = Array.FindIndex(sea.BoatRanks, 0, count, entry => sea.SelfBoat is { } own && entry.boat == own);
        if (row.Object.IsActive && place >= 0) row.Show(sea.BoatRanks[place], true, place + 1);
    }

    public void HideAll()
    {
        foreach (var row in FirstThreeRankItems) row.Object.IsActive = false;
        SelfRankItem?.Object.IsActive = false;
    }

    protected override void OnEnable()
    {
        HideAll();
        EventDispatcher.Instance.AddListener(EventType.BoatingRankUpdate, UpdateRank);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);
}
