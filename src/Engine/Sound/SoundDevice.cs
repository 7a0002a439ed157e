namespace Engine;

/// <summary>Plays what sounds in a world. Without a sound card it stays silent.</summary>
public sealed class SoundDevice : IDisposable
{
    private readonly World world;
    private readonly ISoundCard card;
    private readonly SoundMixer mixer = new(ISoundCard.Rate);

    public SoundDevice(World world, ISoundCard card)
    {
        (this.world, this.card) = (world, card);
        card.Playing += mixer.Mix;
    }

    /// <summary>Hears what plays in the world now; called once a frame.</summary>
    public void Run()
    {
        if (card.IsOpen) mixer.Follow(world.Sounds);
    }

    public void Dispose() => card.Playing -= mixer.Mix;
}
