namespace Client;

/// <summary>Plays what everybody in a place hears together.</summary>
public sealed partial class MediaPlayer : Singleton<MediaPlayer>, IOnClear
{
    public void Init() { }

    public void OnClear() { }
}
