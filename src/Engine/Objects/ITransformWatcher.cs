namespace Engine;

/// <summary>Is told when a transform's place in the world may have changed.</summary>
internal interface ITransformWatcher
{
    /// <summary>Called once, until the watcher has read the new place.</summary>
    void OnMoved();
}
