/*
 * Gives developers two buttons: one sends the request to leave the match and quits to the game's
 * entry in its callback, the other opens a gift window for the player whom GiftTarget picks.
 */
namespace Client;

/// <summary>Adds buttons for developers to the match-three game.</summary>
public sealed partial class SubGameEliminate
{
    private const int GiftType = 18;

    protected override void OnInitDebugPanel()
    {
        base.OnInitDebugPanel();
        RegisterDebugAction("下麦", () => GameService.Instance.OnCSMatchThreeExit(_ => App.QuitToGameEntry()));
        RegisterDebugAction("礼物", OpenGiftDebugPop);
    }

    private void OpenGiftDebugPop()
    {
        if (GiftTarget is not { } target) return;
        // A missing gift list becomes an empty one, and an ID that occurs in several rows is
        // offered once.
        var gifts = TableManager.Instance.GetGiftList(row => row.Type == GiftType)?.Select(row => row.ID).Distinct().ToList() ?? [];
        UIManager.Instance.OpenPopWindow(
            UIDef.UIDebugGift,
            args: new UIDebugGift.Arg([FormTeamDataManager.Instance.GetHeadPic(target.PhotoUrl)], [target.NickName], [target.Uid], gifts));
    }
}
