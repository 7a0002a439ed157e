/*
 * Enters the park, opens the main window and, after a delay, dispatches the event that makes
 * UIPetSkill show its panel.
 */
namespace Gallery;

public sealed class UIPetSkillSample : DogSample
{
    public override double SecondsUntilPicture => 1;

    public void ShowCommands()
    {
        Begin();
        SceneMan.Instance.InitSceneController("ParkScene");
        UIManager.Instance.OpenLevelWindow(UIDef.UIMain);
        TimerScheduler.Instance.DelayCall(300, () => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, true));
    }
}
