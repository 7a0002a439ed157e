namespace Client;

/// <summary>Those who play a mini-game together hear each other, from its lobby on.</summary>
public sealed class SubGameVoice : SingletonPersistent<SubGameVoice>
{
    /// <summary>Who has heard the player since they began to talk.</summary>
    private readonly HashSet<long> company = [];
    private long house;

    /// <summary>The last one is kept while there is no voice, between a game and its lobby.</summary>
    private RtcRoomSide? side;

    private static RtcRoomSide? Current => RtcManager.CheckNull() ? null : RtcManager.Instance.Main;

    public static bool IsMicOn => !CheckNull() && Instance.IsCurrent() && Instance.side!.IsVoicing;

    /// <summary>The player has switched their microphone off, or it was for others than those who came.</summary>
    public static bool IsSilent => !CheckNull() && Instance.side is { IsVoicing: false };

    /// <summary>Whether a player's microphone is on, the own one included.</summary>
    public static bool IsAudible(long uid) =>
        uid == DataManager.Instance.uid ? IsMicOn : !CheckNull() && Instance.IsCurrent() && Instance.side!.IsAudible(uid);

    /// <summary>Takes the player into the voice room of a lobby, unless they are there. Friends who meet again go on talking.</summary>
    public void Join(long house, List<long> others)
    {
        var isTalking = (company.Count == 0 && HostAppInfo.Instance.IsTalking) || (side is { IsVoicing: true } && company.Overlaps(others));
        if (!isTalking) company.Clear();
        company.UnionWith(others);
        if (this.house == house && IsCurrent())
        {
            // Who comes when the friends have gone was not spoken to.
            if (!isTalking && IsMicOn) SwitchMic();
            return;
        }
        this.house = house;
        var voice = RtcManager.Instance;
        voice.rtcUserSign = GameService.Instance.VoiceSign;
        voice.Init();
        side = voice.Main!;
        side.UserAudioAvailable = (_, _) => EventDispatcher.Instance.DispatchEvent(EventType.FormTeamDataUpdate);
        side.RequestJoin($"house {house}", _ => { });
        voice.EnableMicDev(side, true);
        if (isTalking) voice.VoiceIn(side);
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
        // The park has a talk of its own. On the way into a race, or back to the lobby, there is only none for a moment.
        else if (HostAppInfo.Instance.CurrentStartupType != StartupType.GameRoom) Clear();
    }

    private bool IsCurrent() => side is not null && Current == side;
}
