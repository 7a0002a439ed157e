namespace Engine;

/// <summary>A change to another scene. Routines can wait until it is finished.</summary>
public sealed class SceneLoad : Wait
{
    internal SceneLoad(string name, Template? template)
    {
        Name = name;
        Template = template;
    }

    public string Name { get; }

    /// <summary>Whether the new scene may replace the previous one. The change waits until this is true.</summary>
    public bool IsAllowed { get; set; } = true;

    public bool IsDone { get; internal set; }

    internal Template? Template { get; }

    internal override bool IsOver(GameClock clock) => IsDone;
}
