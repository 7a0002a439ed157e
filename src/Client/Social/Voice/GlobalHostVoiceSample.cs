/*
 * Puts the main screen's GlobalHostVoice into a state to look at: contest host, broadcast or
 * stage. Each public method first calls OpenMainScreen, which sets up the players and the host
 * before opening the window.
 */
namespace Gallery;

public sealed class GlobalHostVoiceSample : Sample
{
    public void ShowContestHost() => OpenMainScreen().EnalbePunishVoice(true);

    public void ShowBroadcast()
    {
        var voice = OpenMainScreen();
        voice.EnalbePunishVoice(true);
        voice.globalVoiceNoticeObj.IsActive = true;
        voice.globalVoiceNotice.Value = "世界广播中";
    }

    public void Stage() => OpenMainScreen().stageVocieSwitchObj.IsActive = true;

    private static GlobalHostVoice OpenMainScreen()
    {
        Crowd.AddPlayers(2);
        DataManager.Instance.SetHostUID(1);
        UIManager.Instance.OpenLevelWindow(UIDef.UIMain);
        return GlobalHostVoice.Instance!;
    }
}
