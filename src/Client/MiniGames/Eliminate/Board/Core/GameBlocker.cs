namespace Mellowfig.Scripts.Core;

/// <summary>Nothing falls as long as one of these is there.</summary>
public sealed class GameBlocker : Component
{
    protected override void OnStart() => LevelManager.Instance?._stopFall.Add(this);

    protected override void OnDisable()
    {
        LevelManager.Instance?._stopFall.Remove(this);
        Destroy();
    }
}
