/*
 * Runs the recognition with listeners that show each result as a toast, labelled as slice, segment
 * or final text. DebugStartAsr picks the sound source from the rooms that the player is in, and
 * StartDebugTest passes it to StartAsr.
 */
namespace Client;

/// <summary>Debug commands that show on the screen what the speech recognition understands.</summary>
public sealed partial class AsrManager
{
    private const string MainRoom = "RTC_MAIN";
    private const string SubRoom = "RTC_SUB";
    private const string Mic = "MIC";
    private const float DebugHintTime = 0.5f;
    private const float DebugToastTime = 2;

    private bool debug;

    public void DebugStartAsr()
    {
        // Leaves a running recognition alone, whoever started it, because StartAsr would ignore
        // the request anyway.
        if (asrInfo is { } active)
        {
            Util.ShowFlyText($"当前正在{GetSourceName(active)}语音识别", DebugHintTime);
            return;
        }
        StartDebugTest(inMainRtc ? MainRoom : inSubRtc ? SubRoom : Mic);
        debug = true;
    }

    public void DebugStopAsr()
    {
        debug = false;
        if (asrInfo is not { } active)
        {
            Util.ShowFlyText("语音识别未开启", DebugHintTime);
            return;
        }
        StopAsr();
        // Uses the request captured above, because StopAsr has already cleared asrInfo.
        Util.ShowFlyText($"停止{GetSourceName(active)}语音识别", DebugHintTime);
    }

    private static string GetSourceName(AsrInfo info) => info.LocalMic ? Mic : "RTC";

    /// <summary>Restarts a debug test with another sound source when the player joins or leaves a voice room.</summary>
    private void RestartDebugTest(string soundSource)
    {
        if (!debug) return;
        DebugStopAsr();
        StartDebugTest(soundSource);
    }

    private void StartDebugTest(string soundSource)
    {
        // The first flag is false because the listeners switch to the main thread themselves.
        StartAsr(CreateListener("Slice:"), CreateListener("Segment:"), CreateListener("Final:"), false, soundSource == MainRoom,
            soundSource == Mic);
        Util.ShowFlyText($"{soundSource}语音识别已打开", DebugHintTime);

        Action<string> CreateListener(string kind)
        {
            // Captures the current worker, because Init replaces the field at the next login.
            var worker = mainThreadWorker;
            return text => worker.RunOnMainThread(() => ToastTextQueue.ToastText(kind + text, DebugToastTime));
        }
    }
}
