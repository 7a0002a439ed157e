namespace Engine;

/// <summary>A scene that is being loaded. A routine can wait until it has replaced the previous scene.</summary>
public sealed class SceneLoad : Wait
{
    internal SceneLoad(string name, Template? template)
    {
        Name = name;
        Template = template;
    }

    public string Name { get; }

    /// <summary>
    /// Whether the scene may replace the previous one. This happens at the beginning of the first frame in which it is allowed.
    /// </summary>
    public bool IsAllowed { get; set; } = true;

    public bool IsDone { get; internal set; }

    internal Template? Template { get; }

    internal override bool IsOver(GameClock clock) => IsDone;
}
