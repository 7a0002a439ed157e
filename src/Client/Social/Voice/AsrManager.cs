namespace Client;

/// <summary>Turns speech into text where something on the machine can. Here nothing does, and whoever speaks is told so.</summary>
public sealed class AsrManager : Singleton<AsrManager>, IOnClear
{
    private const float HintTime = 1.5f;

    /// <summary>Takes what a recogniser would log in with; there is none to log in to.</summary>
    public void Init(string id, string key, string token, long expiredTime) { }

    /// <returns>False when nobody listens.</returns>
    public bool StartAsr()
    {
        Util.ShowFlyText("这台电脑上没有语音识别，请写下来", HintTime);
        return false;
    }

    public void OnClear() { }
}
