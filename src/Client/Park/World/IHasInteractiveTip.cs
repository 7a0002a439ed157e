namespace Client;

/// <summary>Something in a scene that the player can use. An icon appears above it when the player is nearby.</summary>
public interface IHasInteractiveTip
{
    /// <summary>The objects that get an icon. Their type decides which method handles clicks on them.</summary>
    IEnumerable<(SceneObject Thing, string Type)> Tips { get; }
}
