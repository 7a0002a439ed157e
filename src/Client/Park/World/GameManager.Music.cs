namespace Client;

/// <summary>The background music of the current scene.</summary>
public sealed partial class GameManager
{
    private readonly HashSet<object> musicPauseReasons = [];

    [NotASetting]
    public SoundSource? music { get; private set; }

    /// <summary>Pauses the scene's music for a reason, such as a ride with its own music. It resumes when no reason is left.</summary>
    public void SetMusicPaused(object reason, bool isPaused)
    {
        if (!(isPaused ? musicPauseReasons.Add(reason) : musicPauseReasons.Remove(reason)) || music is not { IsAlive: true } playing)
            return;
        if (musicPauseReasons.Count > 0) playing.Pause();
        else playing.Resume();
    }

    protected override void OnAppPause(bool paused) => SetMusicPaused(this, paused);

    private void StartMusic()
    {
        music = World.Find("Bgm")?.Get<SoundSource>();
        music?.Play();
        if (musicPauseReasons.Count > 0) music?.Pause();
    }

    private void StopMusic()
    {
        music?.Stop();
        music = null;
        // Forget the reasons that belonged to the old scene, but stay paused if the whole game is paused.
        musicPauseReasons.RemoveWhere(reason => reason != this);
    }
}
