using System.Numerics;

namespace Client;

/// <summary>Plays sounds by their asset path. Sounds that play at the same time use separate channels.</summary>
public sealed class SoundManager : SingletonPersistent<SoundManager>
{
    private const float SameMomentTime = 0.05f;

    /// <summary>
    /// How many times the same sound can play at once. Otherwise, another player could make a deafening noise by repeating an
    /// action.
    /// </summary>
    private const int MaxSameSounds = 4;

    private readonly List<SoundSource> m_EffectChannels = [];

    /// <summary>Plays a sound whenever the player clicks something that reacts to clicks, in any window or scene.</summary>
    public static void EnableClickSound(World world)
    {
        world.Ui.Clicked -= PlayClickSound;
        world.Ui.Clicked += PlayClickSound;
    }

    /// <param name="range">Distance in units at which the sound can no longer be heard. At 0 or less, it is equally loud
    /// everywhere.</param>
    public void PlayEffectMusic(string assetPath, bool loop = false, float volume = 1, float range = -1, Vector3 position = default)
    {
        if (ResourceManager.Instance.LoadWithAssetPath<SoundClip>(assetPath) is { } clip)
            PlayAudioClip(assetPath, clip, loop, volume, range, position);
    }

    /// <summary>Plays one of the game's general sounds, such as "click". Does nothing if the same sound has just started.</summary>
    public void Play(string name, float range = -1, Vector3 position = default, float volume = 1)
    {
        var path = $"Assets/Theme/Sounds/{name}";
        foreach (var channel in m_EffectChannels)
            if (channel.IsPlaying && channel.Time < SameMomentTime && channel.Object.Name == path) return;
        PlayEffectMusic(path, volume: volume, range: range, position: position);
    }

    /// <summary>Returns false if the sound is left out because it's already playing too many times.</summary>
    public bool PlayAudioClip(string assetPath, SoundClip clip, bool loop, float volume, float range, Vector3 position)
    {
        if (m_EffectChannels.Count(channel => channel.IsPlaying && channel.Object.Name == assetPath) >= MaxSameSounds) return false;
        PlayOnChannel(GetEffectChannel(), assetPath, clip, loop, volume, range, position);
        return true;
    }

    /// <summary>Plays a clip in a loop. The caller has to stop the returned channel.</summary>
    public SoundSource? PlayBgm(string assetPath)
    {
        if (ResourceManager.Instance.LoadWithAssetPath<SoundClip>(assetPath) is not { } clip) return null;
        var channel = GetEffectChannel();
        PlayOnChannel(channel, assetPath, clip, true, 1, -1, default);
        return channel;
    }

    public void StopEffectMusic(string assetPath)
    {
        foreach (var channel in m_EffectChannels)
            if (channel.Object.Name == assetPath) StopChannel(channel);
    }

    public void StopAllEffects()
    {
        foreach (var channel in m_EffectChannels) StopChannel(channel);
    }

    public SoundSource GetEffectChannel()
    {
        foreach (var channel in m_EffectChannels)
            if (!channel.IsPlaying) return channel;
        var made = Create($"Effect_{m_EffectChannels.Count}");
        m_EffectChannels.Add(made);
        return made;
    }

    public SoundSource Create(string channelName)
    {
        var channel = new SceneObject(channelName);
        channel.ChangeParent(Object, true);
        return channel.Add<SoundSource>();
    }

    private static void PlayOnChannel(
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

    private static void PlayClickSound() => Instance.Play("click");

    private static void StopChannel(SoundSource channel)
    {
        channel.Stop();
        channel.Clip = null;
    }
}
