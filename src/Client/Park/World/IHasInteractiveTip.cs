namespace Client;

/// <summary>Something in a scene that shows the player that it can be used.</summary>
public interface IHasInteractiveTip
{
    /// <summary>The objects to mark, each with the kind that its tip has.</summary>
    IEnumerable<(SceneObject Thing, string Type)> Tips { get; }
}
