using DefProto;

namespace Server;

/// <summary>A place in a scene where people stand and talk.</summary>
internal sealed class VoiceChannel(string uid, Scene scene, System.Numerics.Vector3 place)
{
    public string Uid => uid;

    public Scene Scene => scene;

    public System.Numerics.Vector3 Place => place;

    public List<Player> Members { get; } = [];

    public Channel Describe() => new()
    {
        ChannelUid = uid,
        Position = place,
        Users = { Members.Select(member => new ChannelUser { PlayerUid = member.Uid }) },
        Valid = Members.Count > 0,
    };
}
