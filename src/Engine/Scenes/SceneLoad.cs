namespace Engine;

/// <summary>A scene on its way in. A routine can wait for it.</summary>
public sealed class SceneLoad : Wait
{
    internal SceneLoad(string name, Template? template)
    {
        Name = name;
        Template = template;
    }

    public string Name { get; }

    /// <summary>The gate: the scene takes over in the first frame in which it is open.</summary>
    public bool IsAllowed { get; set; } = true;

    public bool IsDone { get; internal set; }

    internal Template? Template { get; }

    internal override bool IsOver(GameClock clock) => IsDone;
}
