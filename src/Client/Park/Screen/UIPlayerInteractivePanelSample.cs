/*
 * Shows the panel around another player in the gallery, with the buttons for the park or for the
 * woods.
 */
using Client;
using GameServer;

namespace Gallery;

public sealed class UIPlayerInteractivePanelSample : Sample
{
    public void Park() => Show("ParkScene");

    public void ShowInWoods() => Show("MainScene");

    private static void Show(string scene)
    {
        Crowd.AddPlayers(3);
        // The scene must be set before the panel is shown, because it determines the buttons.
        SceneMan.Instance.InitSceneController(scene);
        // Without a local player, DistanceTooFar returns true and the panel stays hidden.
        GameManager.Instance.CreateSelfPlayer(new RoleData { avatar = 300001, nick_name = "我" }, null);
        GameManager.Instance.ShowPlayerInteractivePanel(GameManager.Instance.OtherPlayers.Values.First());
    }
}
