using DefProto;

namespace Server;

/// <summary>People who talk with each other in a scene.</summary>
/// <param name="number">Later talks have higher ones.</param>
internal sealed class VoiceChannel(string uid, long number, Scene scene, Vector3 place)
{
    public string Uid => uid;

    public Scene Scene => scene;

    public long Number => number;

    public Vector3 Place { get; set; } = place;

    public List<Player> Members { get; } = [];

    /// <summary>Those who have left it and still stand beside it: they have chosen to.</summary>
    public HashSet<Player> Left { get; } = [];

    /// <summary>Friends come before residents: whoever invites somebody is offered the first.</summary>
    public Channel Describe() => new()
    {
        ChannelUid = uid,
        Position = Place,
        Users = { Members.OrderBy(member => member is Resident).Select(member => new ChannelUser { PlayerUid = member.Uid }) },
        Valid = Members.Count > 0,
    };
}
