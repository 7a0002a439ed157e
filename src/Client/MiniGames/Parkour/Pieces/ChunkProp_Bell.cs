namespace Client;

/// <summary>The bell at the finish of a parkour course. Players ring it by clicking on it.</summary>
public sealed class ChunkProp_Bell : ChunkProp_NetAnim
{
    public string stateName = "";
    public SoundSource sound;

    private bool playing;

    public void OnClick()
    {
        if (!Ring(stateName)) return;
        SyncAnimToNet(stateName, 1, 0);
    }

    /// <summary>Called by the animation when the clapper hits the bell.</summary>
    public void PlaySound() => sound.Play();

    public void AnimEnd()
    {
        playing = false;
        GameManager.Instance.mainUI?.AddInteractiveTip(Object, Global.TAG_EndChunkBell);
    }

    protected override void SyncAnimFromNet(string stateName, float speed, float fixedTime) => Ring(stateName);

    protected override void OnStart()
    {
        base.OnStart();
        AnimEnd();
    }

    protected override void OnDestroy()
    {
        if (!GameManager.CheckNull() && GameManager.Instance.mainUI is { } screen && screen.IsAlive()) screen.RemoveInteractiveTip(Object);
        base.OnDestroy();
    }

    private bool Ring(string animationState)
    {
        if (playing) return false;
        playing = true;
        GameManager.Instance.mainUI?.RemoveInteractiveTip(Object);
        SetAnimationStatus(animationState, 1, 0);
        return true;
    }
}
