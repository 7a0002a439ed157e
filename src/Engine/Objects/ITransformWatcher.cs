namespace Engine;

/// <summary>Is notified when an object moves in the world.</summary>
internal interface ITransformWatcher
{
    /// <summary>Called for the first movement. Later ones are only reported after the object's matrix has been read.</summary>
    void OnMoved();
}
