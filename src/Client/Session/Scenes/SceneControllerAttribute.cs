namespace Client;

/// <summary>Marks the controller of a kind of scene.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class SceneControllerAttribute(SceneType scene) : Attribute
{
    public SceneType Scene => scene;
}
