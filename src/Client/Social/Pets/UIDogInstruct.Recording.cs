using Platform;
using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>Records what the player says as a new command for the dog, and turns it into text.</summary>
public sealed partial class UIDogInstruct
{
    private const int MaxPhraseLength = 10;
    private const float MaxRecordingTime = 6;
    private const float MaxAnalysisTime = 5;
    private const float HintTime = 2;

    private readonly MainThreadWorker mainThreadWorker = new();

    /// <summary>The new phrase that the player is trying out, or null.</summary>
    private string? asrResult;
    private Step waitingAsr;

    /// <summary>Increases with each recording, so that late text from an earlier one can be ignored.</summary>
    private int recording;
    private double endTime;

    private enum Step
    {
        Ready,
        Recording,
        Waiting,
        Verifying,
    }

    /// <summary>Starts the recording when the player presses the button. They speak while they hold it.</summary>
    public void OnClickInstructEnter()
    {
        if (waitingAsr is Step.Recording or Step.Waiting) return;
        if (!VoiceRoomManager.Instance.IsMainMicOn)
        {
            Util.ShowFlyText("打开麦克风后才能录入哦", HintTime);
            return;
        }
        if (!CheckSpeechRecognition()) return;
        asrResult = null;
        waitingAsr = Step.Recording;
        endTime = World.Time.RealNow + MaxRecordingTime;
        SetTitleTxt("");
        m_InstructText.Value = IsCall ? "念出狗狗的名字" : "念出动作指令";
        Track("enter");
        var own = ++recording;
        AsrManager.Instance.StartAsr(
            null, null, text => mainThreadWorker.RunOnMainThread(() => OnSpeechRecognised(own, text)), false, true, false);
    }

    /// <summary>Ends the recording when the player releases the button or has spoken too long.</summary>
    public void OnClickInstructLeave()
    {
        if (waitingAsr != Step.Recording) return;
        StopRecording();
        waitingAsr = Step.Waiting;
        var own = recording;
        WaittingBox.ShowBox("语音分析中", MaxAnalysisTime, () =>
        {
            if (!IsAlive || waitingAsr != Step.Waiting || own != recording) return;
            EnterTrain();
            Util.ShowFlyText("录入失败，请再次尝试", 1);
        });
    }

    /// <summary>Explains why speech recognition doesn't work. New Windows installations lack the runtime that it needs.</summary>
    private static string UnusableHint => OperatingSystem.IsWindows()
        ? "语音识别需要微软的 Visual C++ 运行库，装好后请重启游戏"
        : "这台电脑用不了语音识别，打字输入指令吧";

    private static string GetTypingHint() => ClientSettings.Current.Speech?.State switch
    {
        AsrState.Ready => "没有麦克风？直接打字输入指令",
        AsrState.NoModel => "按住🎤下载语音包，或者直接打字输入指令",
        _ => UnusableHint,
    };

    /// <summary>
    /// Returns whether speech recognition works on this computer. If not, tells the player, or offers to download the missing model.
    /// </summary>
    private static bool CheckSpeechRecognition()
    {
        if (ClientSettings.Current.Speech is not { State: not AsrState.Unusable } speech)
        {
            Util.ShowFlyText(UnusableHint, HintTime);
            return false;
        }
        if (speech.State == AsrState.Ready) return true;
        AsrModelFetch.Instance.OfferDownload(speech.Model);
        return false;
    }

    private void UpdateDownloadProgress()
    {
        var fetch = AsrModelFetch.Instance;
        if (fetch.IsRunning) fetching.Value = fetch.Progress;
        if (fetching.Object.IsActive == fetch.IsRunning) return;
        fetching.Object.IsActive = fetch.IsRunning;
        otherwise.Value = fetch.IsRunning ? "正在下载语音包，可以先打字输入指令" : GetTypingHint();
    }

    private void UpdateRecordingCountdown()
    {
        if (waitingAsr != Step.Recording) return;
        var left = endTime - World.Time.RealNow;
        m_InstructImg.Fill = 1 - (float)left / MaxRecordingTime;
        if (left <= 0) OnClickInstructLeave();
    }

    private void StopRecording()
    {
        if (waitingAsr == Step.Recording) AsrManager.Instance.StopAsr();
        waitingAsr = Step.Ready;
        m_InstructImg.Fill = 0;
    }

    private void OnSpeechRecognised(int recordingNumber, string text)
    {
        if (waitingAsr != Step.Waiting || recordingNumber != recording) return;
        WaittingBox.CloseBox();
        CheckNewPhrase(text);
    }

    private void CheckNewPhrase(string text)
    {
        var uid = DataManager.Instance.uid;
        if (text.Length is 0 or > MaxPhraseLength) RestartRecording("录入失败，请再次尝试");
        else if (text == Pets.GetInputPetCommand(uid, Pets.CurrentCommandType)) RestartRecording("不能与原指令相同！");
        else if (Pets.GetCommandByKeyword(uid, text) != CommandType.CtIdle) RestartRecording("不能与其他指令相同！");
        else TryOutPhrase(text);
    }

    private void RestartRecording(string reason)
    {
        EnterTrain();
        Util.ShowFlyText(reason, HintTime);
    }

    private void TryOutPhrase(string text)
    {
        asrResult = text;
        waitingAsr = Step.Verifying;
        SetTitleTxt(IsCall ? "尝试叫出狗狗的名字" : "尝试念出动作指令");
        m_InstructText.Value = "";
        SetPhraseButtonsVisible(true);
        UIUtils.SetButtonText(tryBtn, $"“{text}”");
        Home?.StartLiseningCmd(new Dictionary<string, CommandType> { [text] = Pets.CurrentCommandType });
        Util.ShowFlyText("指令录入成功，请进行验证", HintTime);
    }
}
