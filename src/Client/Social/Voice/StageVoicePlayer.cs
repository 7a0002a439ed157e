namespace Client;

/// <summary>Shows a microphone icon next to the name of a performer on the stage, with a musical note while they speak.</summary>
public sealed class StageVoicePlayer : Component
{
    private const uint Speech = 30;
    private const double HornTime = 0.4;

    private long uid;
    private bool audioAvailable;
    private double lastSpeakTime;

    private PlayerTip? Tip => GameManager.CheckNull() ? null : GameManager.Instance.GetPlayer(uid)?.playerTip;

    public static StageVoicePlayer CreateItem(long performerUid)
    {
        var player = new SceneObject(nameof(StageVoicePlayer)).Add<StageVoicePlayer>();
        player.uid = performerUid;
        return player;
    }

    public void PlayerVolumeEvent(uint volume)
    {
        if (volume <= Speech || !audioAvailable) return;
        lastSpeakTime = World.Time.RealNow;
        Tip?.VoiceInStage(true);
    }

    public void PlayerAudioAvailable(bool isMicrophoneOn)
    {
        audioAvailable = isMicrophoneOn;
        Tip?.StageVoiceAvailable(isMicrophoneOn);
    }

    /// <summary>The performer may have turned on their microphone earlier, so assume that it is on.</summary>
    protected override void OnStart() => audioAvailable = true;

    protected override void OnFrame()
    {
        if (World.Time.RealNow - lastSpeakTime > HornTime) Tip?.VoiceInStage(false);
    }
}
