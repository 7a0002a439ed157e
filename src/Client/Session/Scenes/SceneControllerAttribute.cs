namespace Client;

/// <summary>Marks a class as the controller of a type of scene.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class SceneControllerAttribute(SceneType scene) : Attribute
{
    public SceneType Scene => scene;
}
