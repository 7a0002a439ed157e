/*
 * Opens the mini-game list if the player exists and can interact.
 */
namespace Client;

public sealed partial class MainUI
{
    public void OnClickGames()
    {
        if (GameManager.Instance.selfPlayer?.CheckSelfCanInteractable() == true) UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect);
    }
}
