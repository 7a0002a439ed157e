/*
 * Sends voice requests to the server and passes on what the server reports unasked. Requests go
 * through Ask, which takes a route, a message and callbacks for the reply and for failure. Methods
 * marked with Push handle messages from the server and invoke the matching event property, doing
 * nothing if it is null. Replies to VoiceJoin and pushed channels go through
 * ProtoToVoiceChannelInfo, so callers see VoiceChannelInfo instead of the protocol's own type.
 */
using DefProto;

namespace GameServer;

/// <summary>Server requests for voice channels, in which players talk while they stand near each other.</summary>
public sealed partial class GameService
{
    public Action<bool>? VoiceGlobalUpdateEvent { get; set; }

    public Action<VoiceChannelInfo>? VoiceJoinedEvent { get; set; }

    public Action<string>? VoiceExitedEvent { get; set; }

    public Action<VoiceChannelInfo>? VoiceUpdateEvent { get; set; }

    /// <summary>
    /// A missing channel gives null: VoiceJoin hands that null to its caller, while the push
    /// handlers drop the message.
    /// </summary>
    public static VoiceChannelInfo? ProtoToVoiceChannelInfo(Channel? channel) => channel is null ? null : new VoiceChannelInfo
    {
        channel_uid = channel.ChannelUid,
        position = channel.Position,
        player_uids = [.. channel.Users.Select(user => user.PlayerUid)],
    };

    public void EnalbeVoiceGlobal(bool en, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCSceneVoiceGlobal>(
            "room.voice.global",
            new CSSceneVoiceGlobal { State = en ? CSSceneVoiceGlobal.Types.State.Open : CSSceneVoiceGlobal.Types.State.Close },
            _ => succ?.Invoke(),
            err);

    /// <summary>
    /// A refusal can arrive inside an ordinary reply: the code Invalid calls err with "OBE-105",
    /// while other failures reach err through Ask. With any other code succ runs, and it gets null
    /// if the reply has no channel.
    /// </summary>
    public void VoiceJoin(CSSceneVoiceJoin joinInfo, Action<VoiceChannelInfo?> succ, Action<string, string>? err) =>
        Ask<SCSceneVoiceJoin>("room.voice.join", joinInfo, reply =>
        {
            if (reply.Code == SCSceneVoiceJoin.Types.Code.Invalid) err?.Invoke("OBE-105", "Code.Invalid");
            else succ(ProtoToVoiceChannelInfo(reply.Channel));
        }, err);

    /// <summary>
    /// Sets only PlayerUid, so the request names a player to join and no channel.
    /// </summary>
    public void VoiceJoin(long _player_uid, Action<VoiceChannelInfo?> succ, Action<string, string>? err) =>
        VoiceJoin(new CSSceneVoiceJoin { PlayerUid = _player_uid }, succ, err);

    public void VoiceJoin(string _channel_uid, Action<VoiceChannelInfo?> succ, Action<string, string>? err) =>
        VoiceJoin(new CSSceneVoiceJoin { ChannelUid = _channel_uid }, succ, err);

    /// <summary>
    /// The reply isn't read, so succ gets 0 on every success.
    /// </summary>
    public void VoiceExit(Action<int>? succ = null, Action<string, string>? err = null) =>
        Ask<SCSceneVoiceExit>("room.voice.exit", new CSSceneVoiceExit(), _ => succ?.Invoke(0), err);

    public void BanVoice(long _uid, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCForbiddenPlayer>("room.show.forbidden", new CSForbiddenPlayer { PlayerId = _uid }, _ => succ?.Invoke(), err);

    public void EnterRTC(string _channelId, string _kind, bool _isMain, Action? succ = null, Action<string, string>? err = null)
    {
        var message = new CSChannelJoin
        {
            ChannelId = _channelId, Kind = _kind, IsMain = _isMain, RtcAppId = HostAppInfo.Instance.rtcAppid
        };
        Ask<SCChannelJoin>("game.channel.join", message, _ => succ?.Invoke(), err);
    }

    public void ExitRTC(string _channelId, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCChannelExit>("game.channel.exit", new CSChannelExit { ChannelId = _channelId }, _ => succ?.Invoke(), err);

    /// <summary>
    /// With an empty channel id nothing is sent and neither callback runs, so callers can't rely on
    /// getting an answer.
    /// </summary>
    public void MicOnRTC(bool en, string _channelId, Action? succ = null, Action<string, string>? err = null)
    {
        if (string.IsNullOrEmpty(_channelId)) return;
        var message = new CSChannelMic { ChannelId = _channelId, PlayerUid = DataManager.Instance.uid, Opened = en };
        // Keep the microphone button enabled while the player waits for the server's answer.
        World.Current.Ui.Run(null, () => Ask<SCChannelMic>("game.channel.mic", message, _ => succ?.Invoke(), err));
    }

    [Push("room.voice.update")]
    private void OnVoiceUpdate(SCSceneVoiceUpdate push)
    {
        if (ProtoToVoiceChannelInfo(push.Channel) is { } channel) VoiceUpdateEvent?.Invoke(channel);
    }

    [Push("room.voice.join_push")]
    private void OnVoiceJoined(SCSceneVoiceJoin push)
    {
        if (ProtoToVoiceChannelInfo(push.Channel) is { } channel) VoiceJoinedEvent?.Invoke(channel);
    }

    [Push("room.voice.exit_push")]
    private void OnVoiceExited(SCSceneVoiceExit push) => VoiceExitedEvent?.Invoke(push.ChannelUid);

    /// <summary>
    /// Only Open counts as on; every other state is passed on as false.
    /// </summary>
    [Push("room.voice.global_push")]
    private void OnVoiceGlobalUpdate(SCSceneVoiceGlobalUpdate push) =>
        VoiceGlobalUpdateEvent?.Invoke(push.State == SCSceneVoiceGlobalUpdate.Types.State.Open);
}
