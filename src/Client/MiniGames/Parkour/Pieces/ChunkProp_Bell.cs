namespace Client;

/// <summary>The bell at the finish: whoever has made it may ring.</summary>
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

    /// <summary>The clip says when the clapper strikes.</summary>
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

    private bool Ring(string state)
    {
        if (playing) return false;
        playing = true;
        GameManager.Instance.mainUI?.RemoveInteractiveTip(Object);
        SetAnimationStatus(state, 1, 0);
        return true;
    }
}
