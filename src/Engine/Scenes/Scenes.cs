namespace Engine;

/// <summary>Changes scenes: all objects go but those that survive, then the new scene's come.</summary>
public sealed class Scenes(World world)
{
    private readonly List<SceneLoad> pending = [];

    /// <summary>The name of the scene that stands.</summary>
    public string Active { get; private set; } = "";

    /// <summary>Where a scene of a name lies among the assets.</summary>
    public Func<string, string> PathOf { get; set; } = name => $"Assets/Scenes/{name}";

    /// <summary>Changes to a scene inside this call; false, and nothing changes, when there is no such scene.</summary>
    public bool Load(string name)
    {
        if (Find(name) is not { } template) return false;
        Change(name, template);
        return true;
    }

    /// <summary>Changes to a scene at the beginning of a later frame, once its gate is open.</summary>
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
        // A scene file's outermost element only holds the scene's objects together.
        template.Original.CopyChildrenTo(world);
        world.Navigation.Forget();
    }
}
