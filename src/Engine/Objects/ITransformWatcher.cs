namespace Engine;

/// <summary>Is notified when an object may have moved in the world.</summary>
internal interface ITransformWatcher
{
    /// <summary>Called only for the first movement, until the watcher reads the object's new position.</summary>
    void OnMoved();
}
