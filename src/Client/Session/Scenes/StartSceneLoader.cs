using System.Collections;

namespace Client;

/// <summary>Takes the game back to its start scene, whatever else is being cleared meanwhile.</summary>
public sealed class StartSceneLoader : Component
{
    public void ChangeToStartScene(Action? onUnload)
    {
        Object.SurvivesScenes = true;
        StartRoutine(Change(onUnload));
    }

    public void Stop() => Object.Destroy();

    private IEnumerator Change(Action? onUnload)
    {
        World.Scenes.Load("Scene_Empty");
        yield return null;
        onUnload?.Invoke();
        yield return World.Scenes.LoadLater("Scene_Start");
        Object.Destroy();
    }
}
