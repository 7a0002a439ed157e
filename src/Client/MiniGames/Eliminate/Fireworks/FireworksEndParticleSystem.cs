namespace Client;

/// <summary>The final burst of the fireworks. It runs a callback when it is over.</summary>
public sealed class FireworksEndParticleSystem : Component
{
    public Particles ps;

    [NotASetting]
    public Action? endCallBack { get; set; }

    public void Play() => ps.Play();

    protected override void OnEnable() => ps.Ended.Add(OnBurstEnded);

    protected override void OnDisable() => ps.Ended.Remove(OnBurstEnded);

    private void OnBurstEnded() => endCallBack?.Invoke();
}
