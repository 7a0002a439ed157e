namespace Client;

/// <summary>The voice rooms that the player is in.</summary>
public sealed partial class VoiceRoomManager : Singleton<VoiceRoomManager>, IOnClear
{
    public bool IsInVoiceMainRoom => false;

    public string? CurrentVoiceMainRoomId => null;

    public void Init() { }

    public void OnClear() { }
}
