namespace GameServer;

/// <summary>One of the places in a scene where people talk.</summary>
public sealed class VoiceChannelInfo
{
    public string channel_uid = "";
    public Vector3 position;
    public List<long> player_uids = [];

    public override string ToString() =>
        $"VoiceChannelInfo(channel_uid:{channel_uid}, position:{position}, player_uids:{LogUtil.ConvertListToString(player_uids)})";
}
