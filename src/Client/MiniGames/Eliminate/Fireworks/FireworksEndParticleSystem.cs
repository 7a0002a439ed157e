namespace Client;

/// <summary>The final burst of the fireworks. It calls back when it is over.</summary>
public sealed class FireworksEndParticleSystem : Component
{
    public Particles ps;

    [NotASetting]
    public Action? endCallBack { get; set; }

    public void Play() => ps.Play();

    protected override void OnEnable() => ps.Ended.Add(OnEnded);

    protected override void OnDisable() => ps.Ended.Remove(OnEnded);

    private void OnEnded() => endCallBack?.Invoke();
}
