namespace Client;

/// <summary>Shows a horn next to the name of a player on the stage, as a sign that they can be heard or are speaking.</summary>
public sealed class StageVoicePlayer : Component
{
    private const uint Speech = 30;
    private const double HornTime = 0.4;

    private long uid;
    private bool audioAvailable;
    private double lastSpeakTime;

    private PlayerTip? Tip => GameManager.CheckNull() ? null : GameManager.Instance.GetPlayer(uid)?.playerTip;

    public static StageVoicePlayer CreateItem(long uid)
    {
        var player = new SceneObject(nameof(StageVoicePlayer)).Add<StageVoicePlayer>();
        player.uid = uid;
        return player;
    }

    public void PlayerVolumeEvent(uint volume)
    {
        if (volume <= Speech || !audioAvailable) return;
        lastSpeakTime = World.Time.RealNow;
        Tip?.VoiceInStage(true);
    }

    public void PlayerAudioAvailable(bool isAvailable)
    {
        audioAvailable = isAvailable;
        Tip?.StageVoiceAvailable(isAvailable);
    }

    /// <summary>Players who were on the stage before may already be speaking, so treat their microphone as on.</summary>
    protected override void OnStart() => audioAvailable = true;

    protected override void OnFrame()
    {
        if (World.Time.RealNow - lastSpeakTime > HornTime) Tip?.VoiceInStage(false);
    }

    protected override void OnDestroy() => Tip?.StageVoiceAvailable(false);
}
