namespace Client;

/// <summary>Pauses the park's music near the carousel, because the carousel plays its own.</summary>
public sealed class ParkCarouselAudio : Component, ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        if (other.Object.Get<SelfPlayer>() is not null) GameManager.Instance.SetMusicPaused(this, true);
    }

    public void OnTriggerExit(Collider other)
    {
        if (other.Object.Get<SelfPlayer>() is not null) GameManager.Instance.SetMusicPaused(this, false);
    }
}
