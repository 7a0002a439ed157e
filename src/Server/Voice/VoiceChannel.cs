using DefProto;

namespace Server;

/// <summary>A voice channel, in which players and residents talk while they stand near each other.</summary>
/// <param name="number">Increases with each new voice channel.</param>
internal sealed class VoiceChannel(string uid, long number, Scene scene, Vector3 position)
{
    public string Uid => uid;

    public Scene Scene => scene;

    public long Number => number;

    public Vector3 Position { get; set; } = position;

    public List<Player> Members { get; } = [];

    /// <summary>Players who have left the voice channel on purpose, but still stand near its members. They aren't added again.</summary>
    public HashSet<Player> LeftOnPurpose { get; } = [];

    /// <summary>Creates a message that tells clients who is in the voice channel.</summary>
    /// <param name="reader">The player who receives the message. Residents who accompany them come first in the list.</param>
    public Channel ToMessage(Player? reader = null)
    {
        return new Channel
        {
            ChannelUid = uid,
            Position = Position,
            Users = { Members.OrderBy(Rank).Select(member => new ChannelUser { PlayerUid = member.Uid }) },
            Valid = Members.Count > 0,
        };

        int Rank(Player member) => member is not Resident resident ? 1 : reader is not null && resident.PromisedPlayer == reader ? 0 : 2;
    }
}
