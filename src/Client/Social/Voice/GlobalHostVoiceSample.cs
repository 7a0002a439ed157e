namespace Gallery;

public sealed class GlobalHostVoiceSample : Sample
{
    public void Host() => Place().EnalbePunishVoice(true);

    public void Broadcast()
    {
        var voice = Place();
        voice.EnalbePunishVoice(true);
        voice.globalVoiceNoticeObj.IsActive = true;
        voice.globalVoiceNotice.Value = "世界广播中";
    }

    public void Stage() => Place().stageVocieSwitchObj.IsActive = true;

    private static GlobalHostVoice Place()
    {
        Crowd.AddPlayers(2);
        DataManager.Instance.SetHostUID(1);
        UIManager.Instance.OpenLevelWindow(UIDef.UIMain);
        return GlobalHostVoice.Instance!;
    }
}
