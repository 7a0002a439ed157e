using Client.Tests.Social;
using Platform;
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;

namespace Client.Tests;

public sealed partial class DogTests
{
    private readonly TestSpeech speech = new();

    /// <summary>The player holds a button and says a phrase, tries it, and saves it. Then the dog comes when it hears the phrase.</summary>
    [Fact]
    public void A_dog_learns_what_is_said_to_it()
    {
        var (anna, view) = BeginTraining();
        Hold(anna, view, "包子快过来");
        Assert.Equal("尝试叫出狗狗的名字", view.m_TitleTxt.Value);
        Assert.False(anna.Window is WaittingBox);
        speech.Hear("包子快过来呀");
        park.RunUntil(() => Home(anna)!.ActionInfo is not null);

        anna.Do(view.OnClickSaveInstruct);
        anna.Answer("是");
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmNormal && Pets(anna).HasInputPetCommand(anna.Uid, CommandType.CtCall));
        var before = Home(anna)!.ActionInfo;
        park.RunUntil(() => speech.Phrases.Contains("包子快过来"));
        speech.Hear("今天天气真好");
        park.Run(1);
        Assert.Same(before, Home(anna)!.ActionInfo);
        speech.Hear("包子快过来");
        park.RunUntil(() => Home(anna)!.ActionInfo != before);

        // The game must stop listening while the microphone is off.
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(false));
        speech.Finish();
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        speech.Hear("");
    }

    [Fact]
    public void What_is_said_too_long_too_late_or_not_at_all_is_not_learned()
    {
        var (anna, view) = BeginTraining();
        Hold(anna, view, "一二三四五六七八九十一");
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);
        Hold(anna, view, "");
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);

        // The recording ends after six seconds, even if the player still holds the button.
        speech.IsStuck = true;
        anna.Do(view.OnClickInstructEnter);
        speech.Hear("旧的");
        park.Run(5.8);
        Assert.Equal("念出狗狗的名字", view.m_InstructText.Value);
        park.Run(0.5);
        speech.Finish();
        Assert.IsType<WaittingBox>(anna.Window);
        var late = speech.LastListener!;
        park.Run(5.5);
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);

        // A late result of the first recording must not be mistaken for that of the second one.
        anna.Do(view.OnClickInstructEnter);
        speech.Hear("新的");
        anna.Do(view.OnClickInstructLeave);
        speech.Finish();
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
    public void Without_speech_the_player_is_told_what_to_do(AsrState state, bool canFetch)
    {
        speech.State = state;
        var (anna, view) = BeginTraining();
        anna.Do(view.OnClickInstructEnter);
        park.Run(0.5);
        Assert.Equal(canFetch, anna.Do(() => anna.World.FindAll<UIMsgSecondaryBtnItem>().Any(button => button.m_BtnTxt.Value == "下载")));
        Assert.Equal("按住按钮录入呼唤", view.m_InstructText.Value);
        Assert.Contains("打字输入指令", view.otherwise.Value);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_is_silent_before_a_lesson_or_falls_silent_in_it_is_so_afterwards(bool before)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId) is not null);
        var banner = anna.World.FindFirst<UIVoiceBannerController>()!;
        if (before) anna.Press(banner.OnClickMicBtn);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, CommandType.CtCall));
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmTraining);
        Assert.True(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
        if (!before) anna.Press(banner.OnClickMicBtn);
        anna.Press(anna.World.FindFirst<UIDogInstruct>()!.OnClickReback);
        anna.Answer("离开");
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmNormal);
        Assert.False(anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Who_falls_silent_at_home_is_not_heard_in_the_park(bool fallsSilent)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        GoHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.MainRoomType) == VoiceRoomManager.VoiceRoomType.PetHomeRoom);
        if (fallsSilent) anna.Press(anna.World.FindFirst<UIVoiceBannerController>()!.OnClickMicBtn);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self is not null);
        Assert.NotEqual(fallsSilent, anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    /// <summary>Otherwise, a friend's park could take guests to the dog's home to listen to them.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_microphone_opens_by_itself_only_outside_a_friends_park(bool isVisit)
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        if (isVisit) anna.Host.Visited = new ParkAddress("192.0.2.1");
        GoHome(anna);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.MainRoomType) == VoiceRoomManager.VoiceRoomType.PetHomeRoom);
        Assert.NotEqual(isVisit, anna.Do(() => VoiceRoomManager.Instance.IsMainMicOn));
    }

    private (ParkPlayer Player, UIDogInstruct View) BeginTraining()
    {
        var anna = park.Join("anna", equip: settings => settings with { Speech = speech });
        AdoptWithResident(anna);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, CommandType.CtCall));
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmTraining);
        park.RunUntil(() => anna.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId) is not null);
        park.Run(0.5);
        return (anna, anna.Do(() => anna.World.FindFirst<UIDogInstruct>()!));
    }

    private void Hold(ParkPlayer player, UIDogInstruct view, string text)
    {
        player.Do(view.OnClickInstructEnter);
        speech.Hear(text);
        player.Do(view.OnClickInstructLeave);
        speech.Finish();
        park.Run(1);
    }
}
