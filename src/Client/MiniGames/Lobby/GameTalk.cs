namespace Client;

/// <summary>Those who play a mini-game together hear each other, from its lobby on.</summary>
public sealed class GameTalk : SingletonPersistent<GameTalk>
{
    private long house;
    private RtcRoomSide? side;

    public static bool IsMicOn => !CheckNull() && Instance.side is { IsVoicing: true };

    /// <summary>Whether a player's microphone is on, the own one included.</summary>
    public static bool IsAudible(long uid) =>
        uid == DataManager.Instance.uid ? IsMicOn : !CheckNull() && Instance.side?.IsAudible(uid) == true;

    /// <summary>Takes the player into the voice room of a lobby, unless they are there.</summary>
    public void Join(long house)
    {
        if (this.house == house && IsCurrent()) return;
        this.house = house;
        var voice = RtcManager.Instance;
        voice.rtcUserSign = GameService.Instance.VoiceSign;
        voice.Init();
        side = voice.Main!;
        side.UserAudioAvailable = (_, _) => EventDispatcher.Instance.DispatchEvent(EventType.FormTeamDataUpdate);
        side.RequestJoin($"house {house}", _ => { });
        voice.EnableMicDev(side, true);
        if (HostAppInfo.Instance.IsTalking) voice.VoiceIn(side);
        HostAppInfo.Instance.IsTalking = false;
    }

    public void SwitchMic()
    {
        if (side is null || !IsCurrent()) return;
        if (side.IsVoicing) RtcManager.Instance.Shutup(side);
        else RtcManager.Instance.VoiceIn(side);
    }

    protected override void OnStep()
    {
        if (IsCurrent()) RtcManager.Instance.StepUpdate();
        else Clear();
    }

    /// <summary>The park has a talk of its own, and takes over.</summary>
    private bool IsCurrent() => !RtcManager.CheckNull() && side is not null && RtcManager.Instance.Main == side;
}
