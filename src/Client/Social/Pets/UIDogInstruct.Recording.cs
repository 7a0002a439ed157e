using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>From the player's words to a phrase that can be kept.</summary>
public sealed partial class UIDogInstruct
{
    private const int LongestPhrase = 10;
    private const float HintTime = 2;

    /// <summary>The phrase that is being tried; none before.</summary>
    private string? asrResult;

    /// <summary>Who speaks without a microphone, or where nothing understands speech, is told so.</summary>
    public void OnClickInstructEnter()
    {
        if (!VoiceRoomManager.Instance.IsMainMicOn)
        {
            Util.ShowFlyText("打开麦克风后才能录入哦", HintTime);
            return;
        }
        Track("enter");
        AsrManager.Instance.StartAsr();
    }

    private void OnText(string text)
    {
        var uid = DataManager.Instance.uid;
        if (text.Length is 0 or > LongestPhrase) Fail("录入失败，请再次尝试");
        else if (text == Pets.GetInputPetCommand(uid, Pets.CurrentCommandType)) Fail("不能与原指令相同！");
        else if (Pets.GetCommandByKeyword(uid, text) != CommandType.CtIdle) Fail("不能与其他指令相同！");
        else Take(text);
    }

    private void Fail(string reason)
    {
        EnterTrain();
        Util.ShowFlyText(reason, HintTime);
    }

    private void Take(string text)
    {
        asrResult = text;
        SetTitleTxt(IsCall ? "尝试叫出狗狗的名字" : "尝试念出动作指令");
        ShowResult(true);
        UIUtils.SetButtonText(tryBtn, $"“{text}”");
        Home?.StartLiseningCmd(new Dictionary<string, CommandType> { [text] = Pets.CurrentCommandType });
        Util.ShowFlyText("指令录入成功，请进行验证", HintTime);
    }
}
