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

    /// <summary>Whoever invites somebody is offered the first: who has come along with them, else a friend, and residents last.</summary>
    public Channel Describe(Player? reader = null)
    {
        return new Channel
        {
            ChannelUid = uid,
            Position = Place,
            Users = { Members.OrderBy(Rank).Select(member => new ChannelUser { PlayerUid = member.Uid }) },
            Valid = Members.Count > 0,
        };

        int Rank(Player member) => member is not Resident resident ? 1 : reader is not null && resident.PromisedPlayer == reader ? 0 : 2;
    }
}
