namespace Engine;

/// <summary>
/// Changes the scene of a world. All objects of the old scene are destroyed, except those that survive a change of scene.
/// </summary>
public sealed class Scenes(World world)
{
    private readonly List<SceneLoad> pending = [];

    /// <summary>The name of the loaded scene.</summary>
    public string Active { get; private set; } = "";

    /// <summary>Returns the asset path of a scene with the given name. The game can replace this function.</summary>
    public Func<string, string> PathOf { get; set; } = name => $"Assets/Scenes/{name}";

    /// <summary>Changes to a scene immediately.</summary>
    /// <returns>False if there is no such scene. The old scene then stays.</returns>
    public bool Load(string name)
    {
        if (Find(name) is not { } template) return false;
        Change(name, template);
        return true;
    }

    /// <summary>Changes to a scene at the beginning of a later frame, as soon as <see cref="SceneLoad.IsAllowed"/> is true.</summary>
    public SceneLoad LoadLater(string name, bool allowed = true)
    {
        var load = new SceneLoad(name, Find(name)) { IsAllowed = allowed };
        pending.Add(load);
        return load;
    }

    internal void FinishLoads()
    {
        for (var i = 0; i < pending.Count; i++)
        {
            var load = pending[i];
            if (!load.IsAllowed) continue;
            pending.RemoveAt(i--);
            if (load.Template is { } template) Change(load.Name, template);
            load.IsDone = true;
        }
    }

    private Template? Find(string name)
    {
        var template = world.Assets.Find<Template>(PathOf(name));
        if (template is null) world.Log.Error($"There is no scene \"{name}\" at \"{PathOf(name)}\".");
        return template;
    }

    private void Change(string name, Template template)
    {
        for (var i = world.Roots.Count - 1; i >= 0; i--)
            if (i < world.Roots.Count && !world.Roots[i].SurvivesScenes) world.Roots[i].DestroyNow();
        Active = name;
        // The root element of a scene file only groups the scene's objects, so copy its children instead.
        template.Original.CopyChildrenTo(world);
        world.Navigation.Forget();
    }
}
