/*
 * Shows the card of the player with uid 2, and the question asked before blocking, with an action
 * that does nothing.
 */
namespace Gallery;

public sealed class UIPlayerInfoSample : Sample
{
    public void ShowWindow()
    {
        Crowd.AddPlayers();
        UIManager.Instance.OpenPopWindow(UIDef.UIPlayerInfo, args: 2L);
    }

    public void Block()
    {
        DataManager.Instance.ownsPark = true;
        ImManager.AskToBlock("爱看日落的猫咪船长", () => { });
    }
}
