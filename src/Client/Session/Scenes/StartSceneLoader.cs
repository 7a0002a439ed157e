using System.Collections;

namespace Client;

/// <summary>Returns the game to its start scene. This object survives while everything else is removed.</summary>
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
