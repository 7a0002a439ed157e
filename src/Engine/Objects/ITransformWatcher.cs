namespace Engine;

/// <summary>Is notified when an object moves in the world.</summary>
internal interface ITransformWatcher
{
    /// <summary>Called when the object moves. It isn't called again until the object's matrix has been read.</summary>
    void OnMoved();
}
