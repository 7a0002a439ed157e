namespace Client;

public sealed partial class GameManager
{
    private DebugSelfPlayer? debugSelf;

    /// <summary>Shows or hides a copy of the player's character at the position that the server knows.</summary>
    internal void ToggleDebugCopyOfPlayer()
    {
        if (debugSelf.IsAlive())
        {
            Util.DestroySceneObject(debugSelf);
            debugSelf = null;
        }
        else if (selfPlayer is { } self)
        {
            debugSelf = DebugSelfPlayer.Create(self);
        }
    }
}
