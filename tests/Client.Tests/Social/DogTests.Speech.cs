/*
 * Checks how the dog learns a spoken phrase and how training and changes of scene affect the
 * microphone. The phrase tests replace speech recognition with a shared TestSpeech, which says
 * phrases on command and exposes the listener the game has registered. StartDogTraining must come
 * first, as it joins Anna with that object and opens the training view, and RecordPhrase then
 * plays one complete press of the record button. The microphone tests join players directly and
 * watch the state in VoiceRoomManager.
 */
using Client.Tests.Social;
using Platform;
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>
    /// The test framework creates a new instance of the class for each test case, so a changed
    /// State or IsStuck does not leak into another one.
    /// </summary>
    private readonly TestSpeech speech = new();

    /// <summary>The player holds a button to record the phrase, and must try it out before saving it.</summary>
    [Fact]
    public void Dog_learns_a_phrase_that_the_player_says()
    {
        var (anna, view) = StartDogTraining();
        RecordPhrase(anna, view, "包子快过来");
        Assert.Equal("尝试叫出狗狗的名字", view.m_TitleTxt.Value);
        Assert.False(anna.Window is WaittingBox);
        // The phrase has an extra character at the end and must still be recognised when the
        // player tries it out.
        speech.Say("包子快过来呀");
        park.RunUntil(() => GetDogHome(anna)!.ActionInfo is not null);

        anna.Do(view.OnClickSaveInstruct);
        anna.AnswerQuestion("是");
        // Leaving training and storing the command are awaited together, and the command is looked
        // up under Anna's own ID.
        park.RunUntil(
            () => GetDogHome(anna)!.CurrentMode == PetModel.PmNormal && GetPetData(anna).HasInputPetCommand(anna.Uid, CommandType.CtCall));
        // The dog's reaction replaces this object, so keeping it shows whether a later phrase had
        // any effect.
        var before = GetDogHome(anna)!.ActionInfo;
        // Listening starts anew after training, and a phrase spoken before the game has registered
        // the saved one could be missed.
        park.RunUntil(() => speech.Phrases.Contains("包子快过来"));
        speech.Say("今天天气真好");
        park.Run(1);
        Assert.Same(before, GetDogHome(anna)!.ActionInfo);
        speech.Say("包子快过来");
        park.RunUntil(() => GetDogHome(anna)!.ActionInfo != before);

        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(false));
        speech.WaitUntilGameStopsListening();
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        speech.Say("");
    }

    [Fact]
    public void Dog_does_not_learn_a_phrase_that_is_too_long_too_late_or_empty()
    {
        var (anna, view) = StartDogTraining();
        // The phrase has eleven characters. The button's invitation to record must come back,
        // which shows that the phrase was dropped.
        RecordPhrase(anna, view, "一二三四五六七八九十一");
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);
        RecordPhrase(anna, view, "");
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);

        // Speech recognition is slow, but the recording must still end after six seconds.
        speech.IsStuck = true;
        anna.Do(view.OnClickInstructEnter);
        speech.Say("旧的");
        // At 5.8 seconds the recording is still open, and at 6.3 it must have ended with the
        // waiting window shown, although no result has come.
        park.Run(5.8);
        Assert.Equal("念出狗狗的名字", view.m_InstructText.Value);
        park.Run(0.5);
        speech.WaitUntilGameStopsListening();
        Assert.IsType<WaittingBox>(anna.Window);
        // The listener of the first recording is kept so that its result can be delivered by hand
        // once the second recording is over.
        var late = speech.LastListener!;
        // The game must stop waiting for the stuck recogniser by itself and offer a new recording.
        park.Run(5.5);
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);

        // A late result of the first recording must not affect the second one.
        anna.Do(view.OnClickInstructEnter);
        speech.Say("新的");
        anna.Do(view.OnClickInstructLeave);
        speech.WaitUntilGameStopsListening();
        // The old result arrives first and must not bring up the try button. The current
        // listener's result is then accepted, so the new phrase is the one registered.
        anna.Do(() => late.OnSuccess("旧的"));
        park.Run(0.2);
        Assert.False(view.tryBtn.Object.IsActive);
        anna.Do(() => speech.LastListener!.OnSuccess("新的"));
        park.Run(0.2);
        Assert.Equal(["新的"], speech.Phrases);
    }

    [Theory]
    [InlineData(AsrState.Unusable, false)]
    [InlineData(AsrState.NoModel, true)]
    public void Player_is_told_what_to_do_when_speech_recognition_is_unavailable(AsrState state, bool canDownload)
    {
        speech.State = state;
        // The state is set before this call, so the game meets it from the moment Anna joins.
        var (anna, view) = StartDogTraining();
        anna.Do(view.OnClickInstructEnter);
        park.Run(0.5);
        // A download is offered when the model is missing but not when recognition is unusable.
        // Typing the command is suggested in both cases.
        Assert.Equal(canDownload, anna.Do(() => anna.World.FindAll<UIMsgSecondaryBtnItem>().Any(button => button.m_BtnTxt.Value == "下载")));
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);
        Assert.Contains("打字输入指令", view.otherwise.Value);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Muted_player_stays_muted_after_training_the_dog(bool mutesBeforeTraining)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId) is not null);
        var banner = anna.World.FindFirst<UIVoiceBannerController>()!;
        if (mutesBeforeTraining) anna.Press(banner.OnClickMicBtn);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, CommandType.CtCall));
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmTraining);
        // Training turns the microphone on even for a player who was muted before. The final check
        // therefore proves that the earlier mute is restored, or that a mute chosen during
        // training is kept.
        Assert.True(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
        if (!mutesBeforeTraining) anna.Press(banner.OnClickMicBtn);
        anna.Press(anna.World.FindFirst<UIDogInstruct>()!.OnClickReback);
        anna.AnswerQuestion("离开");
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmNormal);
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Player_who_turns_off_the_microphone_at_the_dogs_home_is_not_heard_in_the_park(bool turnsMicrophoneOff)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        // The microphone is on before Anna goes home, so there is a setting that could wrongly
        // return in the park.
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        EnterDogHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.MainRoomType) == VoiceRoomManager.VoiceRoomType.PetHomeRoom);
        if (turnsMicrophoneOff) anna.Press(anna.World.FindFirst<UIVoiceBannerController>()!.OnClickMicBtn);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => GetSceneType(anna) == SceneType.ParkScene && anna.Self is not null);
        // The two values must be opposite: the microphone is on in the park exactly when Anna did
        // not turn it off at home.
        Assert.NotEqual(turnsMicrophoneOff, anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Microphone_does_not_turn_on_by_itself_in_a_friends_park(bool isVisit)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        // The visit is set before Anna enters the home, because joining its voice room is what may
        // turn the microphone on.
        if (isVisit) anna.HostApp.VisitedPark = new ParkAddress("192.0.2.1");
        EnterDogHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.MainRoomType) == VoiceRoomManager.VoiceRoomType.PetHomeRoom);
        Assert.NotEqual(isVisit, anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    /// <summary>
    /// Waits for the training mode and then for the voice room, since both are reached some time
    /// after the event. The caller gets a view that is ready for recording.
    /// </summary>
    private (ParkPlayer Player, UIDogInstruct View) StartDogTraining()
    {
        var anna = park.Join("anna", configure: settings => settings with { Speech = speech });
        AdoptDogWithResident(anna);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, CommandType.CtCall));
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmTraining);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId) is not null);
        park.Run(0.5);
        return (anna, anna.Do(() => anna.World.FindFirst<UIDogInstruct>()!));
    }

    /// <summary>
    /// The phrase is spoken between press and release so that it falls inside the recording. The
    /// method then waits for listening to stop and runs one more second so that the view can show
    /// the result.
    /// </summary>
    private void RecordPhrase(ParkPlayer player, UIDogInstruct view, string phrase)
    {
        player.Do(view.OnClickInstructEnter);
        speech.Say(phrase);
        player.Do(view.OnClickInstructLeave);
        speech.WaitUntilGameStopsListening();
        park.Run(1);
    }
}
