using Client.Tests.Wandering;

namespace Client.Tests.Social;

public sealed class BroadcastTests
{
    [Fact]
    public void Who_stands_on_the_stage_is_heard_by_all_in_front_of_it()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna"));
        GoTo(park, SceneType.StageScene, anna, ben);
        park.RunUntil(() => new[] { anna, ben }.All(one => one.Do(() => VoiceRoomManager.Instance.CurrentVoiceSubRoomId) is not null));
        Assert.False(Horn(anna, ben).IsActive);

        anna.Do(() => GameService.Instance.EnterStage(null, null));
        park.RunUntil(() => Horn(anna, ben).IsActive);
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickSwitchStageVoice);
        park.RunUntil(() => !Horn(anna, ben).IsActive);

        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickSwitchStageVoice);
        park.RunUntil(() => Horn(anna, ben).IsActive);
        GoTo(park, SceneType.ParkScene, anna);
        park.Run(1);
        Assert.Null(anna.Do(() => VoiceRoomManager.Instance.CurrentVoiceSubRoomId));
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsSubMicOn));
    }

    [Fact]
    public void A_park_that_puts_somebody_on_the_stage_does_not_hear_them()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        GoTo(park, SceneType.StageScene, anna);
        anna.Do(() => GameService.Instance.StageUpdateEvent!(new DefProto.SCStageUpdate { Players = { anna.Uid } }));
        park.Run(1);
        Assert.True(anna.Do(() => GlobalHostVoice.Instance!.stageVocieSwitchObj.IsActive));
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsSubMicOn));
    }

    [Fact]
    public void Who_sings_without_a_microphone_is_told_so()
    {
        using var park = new TestPark();
        var (ben, anna) = (park.Join("ben"), park.Join("anna", equip: settings => settings with { Voice = new SilentMicrophone() }));
        GoTo(park, SceneType.StageScene, anna, ben);
        anna.Do(() => GameService.Instance.EnterStage());
        park.RunUntil(() => Horn(anna, ben).IsActive);
        park.RunUntil(() => anna.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "没有找到麦克风"));
        park.RunUntil(() => !Horn(anna, ben).IsActive);
    }

    [Fact]
    public void Only_the_host_speaks_to_everybody()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GoTo(park, SceneType.MainScene, anna, ben);
        var refusal = "";
        ben.Do(() => GameService.Instance.EnalbeVoiceGlobal(true, null, (code, _) => refusal = code));
        park.Run(1);
        Assert.Equal("OBE-062", refusal);

        park.LetHost(anna);
        park.RunUntil(
            () => ben.Do(() => DataManager.Instance.hostUID == anna.Uid && DataManager.Instance.activityState == ActivityState.None));
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => GlobalHostVoice.Instance!.globalVoiceNoticeObj.IsActive));
        Assert.Equal("anna", ben.Do(() => GlobalHostVoice.Instance!.hostNameText.Value));
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => !GlobalHostVoice.Instance!.hostHeadObj.IsActive));

        // The broadcast ends when the contest host leaves.
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.RunUntil(() => ben.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice));
        anna.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => ben.Do(() => !GlobalHostVoice.Instance!.enalbeGlobalVoice));
    }

    [Fact]
    public void A_broadcast_ends_with_what_its_host_has_asked_for()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.1, jitter: 0.05), park.Join("ben"));
        GoTo(park, SceneType.MainScene, anna, ben);
        park.LetHost(anna);
        Press();
        park.RunUntil(() => IsSpeaking() && IsTold());

        // A contest host who returns to the woods is silent until they turn the broadcast on again.
        GoTo(park, SceneType.ParkScene, anna);
        GoTo(park, SceneType.MainScene, anna);
        park.Run(1);
        Assert.Equal((false, false), (IsSpeaking(), IsTold()));

        // A player who was away when the broadcast ended must not be told that it is still on.
        Press();
        park.RunUntil(() => IsSpeaking() && IsTold());
        GoTo(park, SceneType.ParkScene, ben);
        Press();
        park.RunUntil(() => !IsSpeaking());
        GoTo(park, SceneType.MainScene, ben);
        park.Run(1);
        Assert.False(IsTold());

        // The contest host turns the broadcast on and off while they are disconnected.
        anna.Road!.Cut(2);
        Press();
        Press();
        park.Run(5);
        Assert.Equal(anna.Do(() => GlobalHostVoice.Instance!.enalbeGlobalVoice), IsSpeaking());
        Assert.Equal(IsTold(), IsSpeaking());

        void Press()
        {
            if (anna.World.FindAll<UIMsgBox>().Count > 0) anna.Press("好的");
            anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        }

        bool IsSpeaking() => anna.Do(() => VoiceRoomManager.Instance.IsSubMicOn);

        bool IsTold() => ben.Do(() => GlobalHostVoice.Instance!.globalVoiceNoticeObj.IsActive);
    }

    [Fact]
    public void Nobody_takes_the_word_from_a_host_who_speaks_to_everybody()
    {
        using var park = new TestPark(residents: 9);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GoTo(park, SceneType.MainScene, anna, ben);
        park.LetHost(anna);
        anna.Press("好的");
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.Wait(100);
        Assert.True(ben.Do(() => GlobalHostVoice.Instance!.globalVoiceNoticeObj.IsActive));
        // After the broadcast, the contest host still has time to start a contest.
        anna.Press(anna.Do(() => GlobalHostVoice.Instance!).OnClickHostHead);
        park.Wait(60);
        Assert.Equal(ActivityRole.Host, anna.Do(() => DataManager.Instance.activityRole));
    }

    private static SceneObject Horn(ParkPlayer speaker, ParkPlayer listener) =>
        listener.Do(() => listener.See(speaker)!.playerTip!.stageHornObj);

    private static void GoTo(TestPark park, SceneType scene, params ParkPlayer[] players)
    {
        foreach (var one in players)
        {
            one.Do(() =>
            {
                UIManager.Instance.ClearPopUpWindows();
                GameManager.Instance.SwitchScene(scene, 0, null);
            });
            park.RunUntil(() => one.Self is not null && one.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene);
        }
    }
}
