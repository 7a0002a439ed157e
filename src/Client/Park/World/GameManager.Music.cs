namespace Client;

/// <summary>The background music of the current scene.</summary>
public sealed partial class GameManager
{
    private readonly HashSet<object> musicBreaks = [];

    [NotASetting]
    public SoundSource? music { get; private set; }

    /// <summary>
    /// Pauses the scene's music, for example while a ride plays its own. The music resumes when no reason for the pause is left.
    /// </summary>
    public void RestMusic(object reason, bool rests)
    {
        if (!(rests ? musicBreaks.Add(reason) : musicBreaks.Remove(reason)) || music is not { IsAlive: true } playing) return;
        if (musicBreaks.Count > 0) playing.Pause();
        else playing.Resume();
    }

    protected override void OnAppPause(bool paused) => RestMusic(this, paused);

    private void BeginMusic()
    {
        music = World.Find("Bgm")?.Get<SoundSource>();
        music?.Play();
        if (musicBreaks.Count > 0) music?.Pause();
    }

    private void EndMusic()
    {
        music?.Stop();
        music = null;
        // All other reasons for a pause belonged to the old scene.
        musicBreaks.RemoveWhere(reason => reason != this);
    }
}
