/*
 * Sends the player to the gathering scene, the park or the dog's home, depending on the scene they
 * are in and their role in the current activity. Each click closes the window first, even if the
 * journey is then refused. Trips to the park and the dog's home go through CanLeaveScene, which
 * keeps back players whom an activity needs. OnClickMain has its own rules, because it can also
 * bring the player home within the same scene.
 */
namespace Client;

/// <summary>A window for travelling to another scene: the park, the woods, or the dog's home.</summary>
public sealed class TransferSceneController : UIPopWindow
{
    /// <summary>
    /// OnClickMain does nothing for a player whose X is at or below this value.
    /// </summary>
    private const float GhostArea = -310;

    public SceneObject mainSceneBtn;
    public SceneObject parkSceneBtn;
    public SceneObject petSceneBtn;

    private static SceneType Here => SceneMan.Instance.GetCurrentSceneType();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // There is no point in offering the scene the player is already in, or one whose asset
        // isn't available.
        petSceneBtn.IsActive = Here != SceneType.PetHomeScene
            && World.Assets.HasAsset(World.Scenes.GetAssetPath(nameof(SceneType.PetHomeScene)));
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "transfer"), ("param1", DataManager.Instance.CpAccount));
    }

    public void OnClickMain()
    {
        Close();
        var data = DataManager.Instance;
        var world = GameManager.Instance;
        var gathering = ActivityManager.Instance.Gathering;
        switch (Here)
        {
            // On the stage, this case applies only if the gathering is elsewhere. If the gathering
            // is on the stage too, control reaches the last case, which brings the player home
            // within the scene.
            case SceneType.StageScene when gathering != Here:
            case SceneType.ParkScene or SceneType.PetHomeScene:
                world.SwitchScene(gathering, 0, null);
                break;
            case SceneType.MainScene or SceneType.StageScene:
                if (world.selfPlayer is not { } self || self.Transform.Position.X <= GhostArea) return;
                // The pattern covers both states, so the role is required for each. A Player in
                // the Show state matches neither branch and stays where they are.
                if (data.activityRole == ActivityRole.Player && data.activityState is ActivityState.Gaming or ActivityState.Result)
                    world.SelfGoHome();
                else if (data.activityRole != ActivityRole.Player || data.activityState != ActivityState.Show)
                    world.SelfGetHomeImmediately();
                break;
        }
    }

    public void OnClickPark()
    {
        Close();
        // The player is already in the park, so no scene is loaded. The trip home is handed to
        // StandUp as a callback.
        if (Here == SceneType.ParkScene) ParkDataManager.Instance.StandUp(GameManager.Instance.SelfGetHomeImmediately);
        else if (CanLeaveScene()) GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);
    }

    public void OnClickPetHome()
    {
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_CLICK, ("ui_name", "pet_home"), ("param1", DataManager.Instance.CpAccount));
        Close();
        if (ParkDataManager.Instance.CurrentFacilityState == DefProto.Facility.Types.Type.TpopUpBucket) Util.ShowFlyText("一触即发中，无法切换场景");
        else if (PetDataManager.Instance.IsPartnerWalkingDog)
            Util.ShowFlyText($"{PetDataManager.Instance.DogName}正在与{DataManager.Instance.CPName}散步！");
        else if (CanLeaveScene()) GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null);
    }

    /// <summary>
    /// Has a side effect: if the answer is no because of an activity, it also tells the player why.
    /// In a scene that isn't listed, it refuses silently.
    /// </summary>
    private static bool CanLeaveScene()
    {
        if (Here is not (SceneType.MainScene or SceneType.StageScene or SceneType.ParkScene or SceneType.PetHomeScene)) return false;
        var data = DataManager.Instance;
        // A Player is held in every activity state, a Host only in the five listed ones. In the
        // park and the dog's home, nobody is held.
        var isNeededHere = Here is SceneType.MainScene or SceneType.StageScene
            && (data.activityRole == ActivityRole.Player
                || (data.activityRole == ActivityRole.Host
                    && data.activityState is ActivityState.Ready or ActivityState.Start or ActivityState.Gaming
                        or ActivityState.Result or ActivityState.Show));
        if (isNeededHere) ActivityManager.Instance.ShowWhyPlayerMustStay();
        return !isNeededHere;
    }
}
