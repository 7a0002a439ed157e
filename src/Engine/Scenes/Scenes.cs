namespace Engine;

/// <summary>
/// Changes the scene of a world. All objects of the old scene are destroyed, except those that survive a change of scene.
/// </summary>
public sealed class Scenes(World world)
{
    private readonly List<SceneLoad> pending = [];

    /// <summary>The name of the loaded scene.</summary>
    public string LoadedScene { get; private set; } = "";

    /// <summary>Returns the asset path of a scene with the given name. The game can replace this function.</summary>
    public Func<string, string> GetAssetPath { get; set; } = name => $"Assets/Scenes/{name}";

    /// <summary>Changes to a scene immediately. Returns false and keeps the old scene if there is no such scene.</summary>
    public bool TryLoad(string sceneName)
    {
        if (FindTemplate(sceneName) is not { } template) return false;
        ReplaceScene(sceneName, template);
        return true;
    }

    /// <summary>Changes to a scene at the beginning of a later frame, as soon as <see cref="SceneLoad.IsAllowed"/> is true.</summary>
    public SceneLoad LoadLater(string name, bool isAllowed = true)
    {
        var load = new SceneLoad(name, FindTemplate(name)) { IsAllowed = isAllowed };
        pending.Add(load);
        return load;
    }

    internal void FinishPendingLoads()
    {
        for (var i = 0; i < pending.Count; i++)
        {
            var load = pending[i];
            if (!load.IsAllowed) continue;
            pending.RemoveAt(i--);
            if (load.Template is { } template) ReplaceScene(load.Name, template);
            load.IsDone = true;
        }
    }

    private Template? FindTemplate(string sceneName)
    {
        var template = world.Assets.Find<Template>(GetAssetPath(sceneName));
        if (template is null) world.Log.Error($"There is no scene \"{sceneName}\" at \"{GetAssetPath(sceneName)}\".");
        return template;
    }

    private void ReplaceScene(string sceneName, Template template)
    {
        for (var i = world.Roots.Count - 1; i >= 0; i--)
            if (i < world.Roots.Count && !world.Roots[i].SurvivesScenes) world.Roots[i].DestroyNow();
        LoadedScene = sceneName;
        // The root element of a scene file only groups the scene's objects, so copy its children instead.
        template.Original.CopyChildrenTo(world);
        world.Navigation.ClearGround();
    }
}
