namespace Client;

/// <summary>The scene's own music.</summary>
public sealed partial class GameManager
{
    private readonly HashSet<object> musicBreaks = [];

    [NotASetting]
    public SoundSource? music { get; private set; }

    /// <summary>The scene's music rests as long as anything has a reason for it, such as music of its own.</summary>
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
        // Whatever else was to be heard there is gone as well.
        musicBreaks.RemoveWhere(reason => reason != this);
    }
}
