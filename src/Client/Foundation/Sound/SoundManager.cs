using System.Numerics;

namespace Client;

/// <summary>Plays sounds by their asset path, on as many channels as sound at once.</summary>
public sealed class SoundManager : SingletonPersistent<SoundManager>
{
    private const float Moment = 0.05f;

    private readonly List<SoundSource> m_EffectChannels = [];

    /// <summary>From now on, every click on something that answers it is heard, whatever screen it belongs to.</summary>
    public static void HearClicks(World world)
    {
        world.Ui.Clicked -= SoundClick;
        world.Ui.Clicked += SoundClick;
    }

    /// <param name="range">How far it is heard from the position; 0 or less everywhere alike.</param>
    public void PlayEffectMusic(string assetPath, bool loop = false, float volume = 1, float range = -1, Vector3 position = default)
    {
        if (ResourceManager.Instance.LoadWithAssetPath<SoundClip>(assetPath) is { } clip)
            PlayAudioClip(assetPath, clip, loop, volume, range, position);
    }

    /// <summary>
    /// Plays one of the sounds that belong to the whole game, like its colours: what the player does everywhere. Several at
    /// the same moment are one.
    /// </summary>
    public void Play(string name, float range = -1, Vector3 position = default, float volume = 1)
    {
        var path = $"Assets/Theme/Sounds/{name}";
        foreach (var channel in m_EffectChannels)
            if (channel.IsPlaying && channel.Time < Moment && channel.Object.Name == path) return;
        PlayEffectMusic(path, volume: volume, range: range, position: position);
    }

    public bool PlayAudioClip(string assetPath, SoundClip clip, bool loop, float volume, float range, Vector3 position)
    {
        PlayOn(GetEffectChannel(), assetPath, clip, loop, volume, range, position);
        return true;
    }

    /// <summary>Plays a clip over and over; the channel is the caller's to stop.</summary>
    public SoundSource? PlayBgm(string assetPath)
    {
        if (ResourceManager.Instance.LoadWithAssetPath<SoundClip>(assetPath) is not { } clip) return null;
        var channel = GetEffectChannel();
        PlayOn(channel, assetPath, clip, true, 1, -1, default);
        return channel;
    }

    public void StopEffectMusic(string assetPath)
    {
        foreach (var channel in m_EffectChannels)
            if (channel.Object.Name == assetPath) Silence(channel);
    }

    public void StopAllEffects()
    {
        foreach (var channel in m_EffectChannels) Silence(channel);
    }

    public SoundSource GetEffectChannel()
    {
        foreach (var channel in m_EffectChannels)
            if (!channel.IsPlaying) return channel;
        var made = Create($"Effect_{m_EffectChannels.Count}");
        m_EffectChannels.Add(made);
        return made;
    }

    public SoundSource Create(string name)
    {
        var channel = new SceneObject(name);
        channel.ChangeParent(Object, true);
        return channel.Add<SoundSource>();
    }

    private static void PlayOn(
        SoundSource channel, string assetPath, SoundClip clip, bool loop, float volume, float range, Vector3 position)
    {
        channel.Clip = clip;
        channel.IsLooping = loop;
        channel.Volume = volume;
        channel.Range = MathF.Max(range, 0);
        channel.Object.Name = assetPath;
        if (range > 0) channel.Transform.Position = position;
        channel.Play();
    }

    private static void SoundClick() => Instance.Play("click");

    private static void Silence(SoundSource channel)
    {
        channel.Stop();
        channel.Clip = null;
    }
}
