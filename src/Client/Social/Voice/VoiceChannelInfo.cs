namespace GameServer;

/// <summary>A voice channel, in which players talk while they stand near each other.</summary>
public sealed class VoiceChannelInfo
{
    public string channel_uid = "";
    public Vector3 position;
    public List<long> player_uids = [];

    public override string ToString() =>
        $"VoiceChannelInfo(channel_uid:{channel_uid}, position:{position}, player_uids:{LogUtil.ConvertListToString(player_uids)})";
}
