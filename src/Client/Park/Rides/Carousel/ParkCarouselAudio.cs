namespace Client;

/// <summary>Near the carousel its own music is heard instead of the park's.</summary>
public sealed class ParkCarouselAudio : Component, ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        if (other.Object.Get<SelfPlayer>() is not null) GameManager.Instance.RestMusic(this, true);
    }

    public void OnTriggerExit(Collider other)
    {
        if (other.Object.Get<SelfPlayer>() is not null) GameManager.Instance.RestMusic(this, false);
    }
}
