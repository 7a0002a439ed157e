/*
 * Runs several game clients against one TestPark and checks the two voice features that reach
 * beyond a normal conversation: the microphone on the stage and the contest host's broadcast in
 * the woods. Each test joins players, brings them into place with TravelTo or GoToOpenStage, acts
 * on one client and reads the effect on another, so the change has to travel through the park
 * first. Code inside Do runs for one player, which is why the same Instance expression gives
 * Anna's state in one call and Ben's in the next.
 */
using Client.Tests.Wandering;

namespace Client.Tests.Social;

public sealed class BroadcastTests
{
    [Fact]
    public void Performer_on_the_stage_is_heard_by_the_audience()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna"));
        GoToOpenStage(park, ben, anna);
        // Both players need a voice room first. Otherwise the inactive icon checked below could
        // simply mean that voice hasn't connected yet.
        park.RunUntil(
            () => new[] { anna, ben }.All(player => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceSubRoomId) is not null));
        Assert.False(FindSpeakerIcon(anna, ben).IsActive);

        anna.Do(() => GameService.Instance.EnterStage(null, null));
        park.RunUntil(() => FindSpeakerIcon(anna, ben).IsActive);
        // The button is a toggle, and entering the stage has already turned the microphone on.
        // This press therefore turns it off, and the next one turns it on again.
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickSwitchStageVoice);
        park.RunUntil(() => !FindSpeakerIcon(anna, ben).IsActive);

        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickSwitchStageVoice);
        park.RunUntil(() => FindSpeakerIcon(anna, ben).IsActive);
        // Anna leaves with her microphone on. If it were off, the last assertion would pass even
        // if leaving the stage didn't turn anything off.
        TravelTo(park, SceneType.ParkScene, anna);
        park.Run(1);
        Assert.Null(anna.Do(() => VoiceRoomManager.Instance.CurrentVoiceSubRoomId));
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsSubMicOn));
    }

    [Fact]
    public void Microphone_stays_off_when_the_park_moves_a_player_onto_the_stage()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        TravelTo(park, SceneType.StageScene, anna);
        // Raises the stage update directly with Anna's uid in it, without a call to EnterStage.
        // She counts as a performer and gets the voice switch, but has to turn the microphone on
        // herself.
        anna.Do(() => GameService.Instance.StageUpdateEvent!(new DefProto.SCStageUpdate { Players = { anna.Uid } }));
        park.Run(1);
        Assert.True(anna.Do(() => GlobalHostVoice.Instance!.stageVocieSwitchObj.IsActive));
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsSubMicOn));
    }

    [Fact]
    public void Performer_is_told_when_no_microphone_is_found()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna", configure: settings => settings with { Voice = new SilentMicrophone() }));
        GoToOpenStage(park, ben, anna);
        anna.Do(() => GameService.Instance.EnterStage());
        // The icon must appear before it disappears. Without this wait, the last check could pass
        // before Ben's client had even learned that Anna is on the stage.
        park.RunUntil(() => FindSpeakerIcon(anna, ben).IsActive);
        park.RunUntil(() => anna.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "没有找到麦克风"));
        park.RunUntil(() => !FindSpeakerIcon(anna, ben).IsActive);
    }

    [Fact]
    public void Only_the_contest_host_can_speak_to_everyone_in_the_woods()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        TravelTo(park, SceneType.MainScene, anna, ben);
        // Starts empty, so the comparison also fails if the error callback doesn't run.
        var refusal = "";
        ben.Do(() => GameService.Instance.EnalbeVoiceGlobal(true, null, (code, _) => refusal = code));
        park.Run(1);
        Assert.Equal("OBE-062", refusal);

        park.MakeContestHost(anna);
        // MakeContestHost acts on the park, so Ben's client has to catch up. It must name Anna as
        // the host and show no open contest before the button is pressed.
        park.RunUntil(
            () => ben.Do(() => DataManager.Instance.hostUID == anna.Uid && DataManager.Instance.activityState == ActivityState.None));
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => GlobalHostVoice.Instance!.globalVoiceNoticeObj.IsActive));
        Assert.Equal("anna", ben.Do(() => GlobalHostVoice.Instance!.hostNameText.Value));
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => !GlobalHostVoice.Instance!.hostHeadObj.IsActive));

        // Start a broadcast, which must end when the contest host leaves the game.
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice));
        anna.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => ben.Do(() => !GlobalHostVoice.Instance!.enalbeGlobalVoice));
    }

    [Fact]
    public void Broadcast_ends_when_the_contest_host_leaves_or_turns_it_off()
    {
        using var park = new TestPark();
        // Only Anna's connection is slow and uneven, so her presses and scene changes reach Ben
        // with varying delay.
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        TravelTo(park, SceneType.MainScene, anna, ben);
        park.MakeContestHost(anna);
        PressBroadcastButton();
        park.RunUntil(() => IsSpeaking() && IsNoticeVisible());

        // The broadcast must stay off after the contest host has left the woods and returned.
        TravelTo(park, SceneType.ParkScene, anna);
        TravelTo(park, SceneType.MainScene, anna);
        park.Run(1);
        Assert.Equal((false, false), (IsSpeaking(), IsNoticeVisible()));

        // Players in another scene must also learn that the broadcast has ended.
        PressBroadcastButton();
        park.RunUntil(() => IsSpeaking() && IsNoticeVisible());
        // Ben leaves while the notice is visible and is away when the broadcast ends. On his
        // return, the notice must not come back from what his client knew before.
        TravelTo(park, SceneType.ParkScene, ben);
        PressBroadcastButton();
        park.RunUntil(() => !IsSpeaking());
        TravelTo(park, SceneType.MainScene, ben);
        park.Run(1);
        Assert.False(IsNoticeVisible());

        // While disconnected, the contest host turns the broadcast on and off.
        anna.Connection!.Interrupt(2);
        // Both presses fall within the two seconds without a connection, and the five seconds
        // below leave time to reconnect. The assertions compare the three states with each other
        // instead of with a fixed value: the broadcast may end up on or off, but Anna's button,
        // her microphone and Ben's notice must agree.
        PressBroadcastButton();
        PressBroadcastButton();
        park.Run(5);
        Assert.Equal(anna.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice), IsSpeaking());
        Assert.Equal(IsNoticeVisible(), IsSpeaking());

        void PressBroadcastButton()
        {
            if (anna.World.FindAll<UIMsgBox>().Count > 0) anna.Press("好的");
            anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        }

        bool IsSpeaking() => anna.Do(() => VoiceRoomManager.Instance.IsSubMicOn);

        bool IsNoticeVisible() => ben.Do(() => GlobalHostVoice.Instance!.globalVoiceNoticeObj.IsActive);
    }

    [Fact]
    public void Contest_host_is_not_replaced_while_they_speak_to_everyone()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        TravelTo(park, SceneType.MainScene, anna, ben);
        park.MakeContestHost(anna);
        anna.Press("好的");
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        // Longer than the 90 seconds after which an idle contest host is replaced in ContestTests,
        // so it must be the broadcast that keeps Anna in her role.
        park.Wait(100);
        Assert.True(ben.Do(() => GlobalHostVoice.Instance!.globalVoiceNoticeObj.IsActive));
        // After the broadcast, the contest host must still have time to start a contest.
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.Wait(60);
        Assert.Equal(ActivityRole.Host, anna.Do(() => DataManager.Instance.activityRole));
    }

    /// <summary>
    /// Returns the icon above the speaker as it exists in the listener's world, not in the
    /// speaker's own. The listener must already see the speaker, or the lookup fails on null.
    /// </summary>
    private static SceneObject FindSpeakerIcon(ParkPlayer speaker, ParkPlayer listener) =>
        listener.Do(() => listener.See(speaker)!.playerTip!.stageHornObj);

    /// <summary>
    /// Neither player is sent to the stage directly: both go to the woods, the host gets the role,
    /// and opening the stage then moves them. The role has to come before ControlStage.
    /// </summary>
    private static void GoToOpenStage(TestPark park, ParkPlayer host, ParkPlayer friend)
    {
        TravelTo(park, SceneType.MainScene, friend, host);
        park.MakeContestHost(host);
        host.Do(() => GameService.Instance.ControlStage(shouldOpen: true));
        park.RunUntil(() => Array.TrueForAll(
            [host, friend], player => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene));
    }

    /// <summary>
    /// Moves the players one after another and returns when the last has arrived. Open windows are
    /// closed first, and Self is tested for null because a player may have no character while the
    /// scene changes.
    /// </summary>
    private static void TravelTo(TestPark park, SceneType scene, params ParkPlayer[] players)
    {
        foreach (var player in players)
        {
            player.Do(() =>
            {
                UIManager.Instance.ClearPopUpWindows();
                GameManager.Instance.SwitchScene(scene, 0, null);
            });
            park.RunUntil(() => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
        }
    }
}
