namespace Client;

public sealed partial class GameManager
{
    private DebugSelfPlayer? debugSelf;

    /// <summary>Makes the figure that shows where the server sees the player, or takes it away.</summary>
    internal void SwitchDebugSelf()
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
