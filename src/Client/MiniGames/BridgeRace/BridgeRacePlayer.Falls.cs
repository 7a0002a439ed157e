using System.Collections;

namespace Client;

/// <summary>Handles falls and pauses, during which a racer can't move.</summary>
public abstract partial class BridgeRacePlayer
{
    private const float FallTime = 1.5f;
    private const float ThrowSpeed = 8;
    private const float ThrowTime = 0.3f;

    private bool freeze;
    private double freezeTime = -1;
    private bool pauseSyncFlag;
    private Routine? beatAwwayRoutine;

    public void PlayFall(int droppedBrickCount)
    {
        FreezeInSeconds(FallTime);
        ShowDropEffect(droppedBrickCount);
        _anim?.SetTrigger("Fall");
    }

    public void PlayFallWithDirection(int droppedBrickCount, Vector3 throwDirection)
    {
        PlayFall(droppedBrickCount);
        // Other racers are thrown back by their own clients, which send the new positions.
        if (ControlBySelf()) BeatAway(throwDirection);
    }

    public void ShowDropEffect(int droppedBrickCount)
    {
        for (var i = Math.Min(droppedBrickCount, MaxVisibleDrops); i > 0; i--) ShowBrickDrop();
    }

    public void BeatAway(Vector3 throwDirection)
    {
        beatAwwayRoutine?.Stop();
        beatAwwayRoutine = this.StartRoutine(BeatBackFlow(throwDirection));
    }

    public void FreezeInSeconds(float seconds) => freezeTime = World.Time.RealNow + seconds;

    /// <summary>Stops the racer and hides their effects while they stand on the podium.</summary>
    public virtual void Freeze()
    {
        freeze = true;
        SetSpeed(0);
        buffEffectContainer?.IsActive = false;
    }

    public void UnFreeze()
    {
        freeze = false;
        buffEffectContainer?.IsActive = true;
    }

    public bool inFreeze() => freeze || freezeTime >= World.Time.RealNow;

    public void PauseSyncWithServer()
    {
        pauseSyncFlag = true;
        SetSpeed(0);
    }

    /// <summary>Returns whether the client and the server exchange the racer's position.</summary>
    public bool SyncWithServer() => !pauseSyncFlag;

    private IEnumerator BeatBackFlow(Vector3 throwDirection)
    {
        for (var timer = 0f; timer < ThrowTime; timer += World.Time.Delta)
        {
            // The local player moves in every physics step, and residents move in every frame.
            yield return isSelf ? Wait.Step : null;
            controller?.Move(throwDirection * (ThrowSpeed * World.Time.Delta));
        }
    }
}
