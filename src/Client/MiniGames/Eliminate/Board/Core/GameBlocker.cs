namespace Mellowfig.Scripts.Core;

/// <summary>Stops all pieces on the match-three board from falling while this component is enabled.</summary>
public sealed class GameBlocker : Component
{
    protected override void OnStart() => LevelManager.Instance?._stopFall.Add(this);

    protected override void OnDisable()
    {
        LevelManager.Instance?._stopFall.Remove(this);
        Destroy();
    }
}
