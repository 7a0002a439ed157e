namespace Client;

/// <summary>The places in a scene where people talk.</summary>
public sealed partial class GuestVoiceManager : Singleton<GuestVoiceManager>, IOnClear
{
    public void OnVoiceJoined(VoiceChannelInfo channel) { }

    public void OnVoiceExited(string channel) { }

    public void OnVoiceUpdate(VoiceChannelInfo channel) { }

    public void UpdateAllVoiceChannelInfos(List<VoiceChannelInfo> channels) { }

    public void RemoveVoiceChannelInfos(List<string> channels) { }

    public void OnClear() { }
}
