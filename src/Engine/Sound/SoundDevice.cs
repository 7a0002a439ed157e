namespace Engine;

/// <summary>Plays the sounds of a world on a sound card.</summary>
public sealed class SoundDevice : IDisposable
{
    private readonly World world;
    private readonly ISoundCard card;
    private readonly SoundMixer mixer = new(ISoundCard.Rate);

    public SoundDevice(World world, ISoundCard card)
    {
        (this.world, this.card) = (world, card);
        card.SamplesNeeded += mixer.Mix;
    }

    /// <summary>Updates which sounds are being played. It must be called once per frame.</summary>
    public void Run()
    {
        if (card.IsOpen) mixer.UpdateSounds(world.Sounds);
    }

    public void Dispose() => card.SamplesNeeded -= mixer.Mix;
}
