using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>From the press of the button to a phrase that can be kept.</summary>
public sealed partial class UIDogInstruct
{
    private const float RecordTime = 6;
    private const int AnswerTime = 5;
    private const int LongestPhrase = 10;
    private const float HintTime = 2;

    private Step step;
    private string? asrResult;
    private double endTime;

    private enum Step
    {
        Ready,
        Recording,
        Waiting,
        Recorded,
    }

    public void OnClickInstructEnter()
    {
        if (step != Step.Ready) return;
        if (!VoiceRoomManager.Instance.IsMainMicOn)
        {
            Util.ShowFlyText("打开麦克风后才能录入哦", HintTime);
            return;
        }
        asrResult = null;
        step = Step.Recording;
        endTime = World.Time.RealNow + RecordTime;
        SetTitleTxt("");
        m_InstructText.Value = IsCall ? "念出狗狗的名字" : "念出动作指令";
        Track("enter");
        AsrManager.Instance.StartAsr(null, null, text => mainThreadWorker.RunOnMainThread(() => OnText(text)));
    }

    public void OnClickInstructLeave()
    {
        if (step != Step.Recording) return;
        StopCountDown();
        step = Step.Waiting;
        // The text may come at once, and closes the box.
        WaittingBox.ShowBox("语音分析中", AnswerTime, () =>
        {
            if (IsAlive && step == Step.Waiting) Fail("录入失败，请再次尝试", 1);
        });
        AsrManager.Instance.StopAsr();
    }

    protected override void OnFrame()
    {
        if (endTime > 0)
        {
            if (World.Time.RealNow >= endTime) OnClickInstructLeave();
            else m_InstructImg.Fill = 1 - (float)(endTime - World.Time.RealNow) / RecordTime;
        }
        mainThreadWorker.Update();
    }

    private void StopCountDown()
    {
        endTime = 0;
        m_InstructImg.Fill = 0;
    }

    private void StopRecording()
    {
        if (step == Step.Recording && !AsrManager.CheckNull()) AsrManager.Instance.StopAsr();
        else WaittingBox.CloseBox();
        StopCountDown();
    }

    private void OnText(string text)
    {
        if (step != Step.Waiting) return;
        WaittingBox.CloseBox();
        var uid = DataManager.Instance.uid;
        if (text.Length is 0 or > LongestPhrase) Fail("录入失败，请再次尝试");
        else if (text == Pets.GetInputPetCommand(uid, Pets.CurrentCommandType)) Fail("不能与原指令相同！");
        else if (Pets.GetCommandByKeyword(uid, text) != CommandType.CtIdle) Fail("不能与其他指令相同！");
        else Take(text);
    }

    private void Fail(string reason, float time = HintTime)
    {
        EnterTrain();
        Util.ShowFlyText(reason, time);
    }

    private void Take(string text)
    {
        asrResult = text;
        SetTitleTxt(IsCall ? "尝试叫出狗狗的名字" : "尝试念出动作指令");
        m_InstructText.Value = "";
        ShowResult(true);
        UIUtils.SetButtonText(tryBtn, $"“{text}”");
        Home?.StartLiseningCmd(new Dictionary<string, CommandType> { [text] = Pets.CurrentCommandType });
        step = Step.Recorded;
        Util.ShowFlyText("指令录入成功，请进行验证", HintTime);
    }
}
