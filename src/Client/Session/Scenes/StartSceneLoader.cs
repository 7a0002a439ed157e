using System.Collections;

namespace Client;

/// <summary>Returns the game to its start scene. It survives the change of scenes, and destroys itself afterwards.</summary>
public sealed class StartSceneLoader : Component
{
    public void ChangeToStartScene(Action? onUnload)
    {
        Object.SurvivesScenes = true;
        StartRoutine(LoadStartScene(onUnload));
    }

    public void Stop() => Object.Destroy();

    private IEnumerator LoadStartScene(Action? onUnload)
    {
        World.Scenes.TryLoad("Scene_Empty");
        yield return null;
        onUnload?.Invoke();
        yield return World.Scenes.LoadLater("Scene_Start");
        Object.Destroy();
    }
}
