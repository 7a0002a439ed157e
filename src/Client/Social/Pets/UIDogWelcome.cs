/*
 * Reports each opening of the welcome window for statistics, and leads on to adoption. OnClickOK
 * closes the window first, then activates the adoption view and asks it for candidates, provided
 * that the home scene has its main UI.
 */
namespace Client;

/// <summary>Welcomes players without a dog when they come to the dogs' home.</summary>
public sealed class UIDogWelcome : UIPopWindow
{
    public override bool IsNotice => true;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "pet_welcome"), ("param1", DataManager.Instance.CpAccount));
    }

    public void OnClickOK()
    {
        Close();
        if (SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.mainUI is not { } screen) return;
        screen.SetAdoptDogStateObj(true);
        screen.AdoptDogUI.TryShowCandidates();
    }
}
