namespace Client;

/// <summary>The park: who may ride what, and what happens on its grounds.</summary>
[Controls(SceneType.ParkScene)]
public sealed partial class SceneParkController() : SceneController(SceneType.ParkScene)
{
    public void OnBecomeCoupleEvent(DefProto.Event.Types.BecomeCoupleParam param) { }

    public void OnFinishWishing(DefProto.Event.Types.WishTreeParam param) { }

    public void ActivityNotice(DefProto.Activity activity) { }
}
