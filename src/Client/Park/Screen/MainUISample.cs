/*
 * Sets up the park scene before opening the main screen, which chooses its controls by scene.
 */
namespace Gallery;

public sealed class MainUISample : Sample
{
    public void Park()
    {
        TableManager.Instance.LoadTables();
        SceneMan.Instance.InitSceneController("ParkScene");
        UIManager.Instance.OpenLevelWindow(UIDef.UIMain);
    }
}
