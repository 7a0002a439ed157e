using DefProto;
using Engine;
using Google.Protobuf;

namespace Server;

/// <summary>A person in the park: either a player with a client, or a resident controlled by the server.</summary>
public class Player(Account account, Connection? connection)
{
    private const float JumpHeight = 1.5f;

    public Account Account => account;

    public long Uid => account.Uid;

    public string Name => account.User.NickName;

    /// <summary>Type of the host app in which the player runs the game.</summary>
    public string ClientType { get; init; } = "";

    /// <summary>Whether <see cref="Admission.IsTrusted"/> was true when the player logged in, or last made a friend.</summary>
    internal bool IsTrusted { get; set; }

    /// <summary>Whether the player is a guest whom the owner doesn't know.</summary>
    internal bool IsStranger => connection?.Address is not null && !IsTrusted;

    /// <summary>
    /// The key for limits that count by network address. Strangers with the same address share it, but each trusted player has a key of
    /// their own. It's null for players on the server's own computer, who have no such limits.
    /// </summary>
    internal string? SharedLimitKey => connection?.Address is not { } address ? null : IsStranger ? address : $"{Uid}";

    /// <summary>Type of the scene that the player enters after logging in.</summary>
    public string FirstScene { get; set; } = "park";

    /// <summary>Uid of the scene that the player enters after logging in, or 0 for any scene of the right type.</summary>
    public long FirstSceneUid { get; set; }

    /// <summary>The scene that the player is in, or null.</summary>
    public Scene? Scene { get; internal set; }

    /// <summary>The player's position, direction and speed, as other players see them.</summary>
    public PlayerTransform Transform { get; set; } = new() { Position = Vector3.Zero };

    /// <summary>Type of the scene to which the player's position belongs. The position isn't used in other scenes.</summary>
    public string PositionSceneType { get; set; } = "";

    /// <summary>The player's last position in each type of public scene.</summary>
    internal Dictionary<string, LastPlace> LastPlaces { get; } = [];

    /// <summary>What the player did last, when it began, and the uids of everyone who took part.</summary>
    internal (string Deed, long[] Together, DateTimeOffset Time)? LastActivity { get; set; }

    public PlayerState State { get; } = new();

    /// <summary>The state that was last sent to others in the scene, and when.</summary>
    internal (PlayerState? State, DateTimeOffset Time) SentState { get; set; }

    public PlayerItem Item { get; } = new();

    /// <summary>The player whose client moves this character, if it's a resident in a mini-game.</summary>
    public Player? Simulator { get; set; }

    /// <summary>Whether the player has logged out or lost the connection. Games may keep the player's seat for a while.</summary>
    internal bool IsLoggedOut { get; set; }

    public Vector3 Position => Transform.Position;

    /// <summary>The player's position on the ground, and the direction in which they are looking.</summary>
    internal virtual StandingPerson StandingPose => new(
        Scene?.Map.Ground.FindNearest(Position, JumpHeight, out var ground) == true ? ground : Position,
        Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(Transform.Rotation)), HasCamera: true);

    internal Connection? Connection => connection;

    /// <summary>Sends a message to the player's client. If the server is handling a request, the reply to it is sent first.</summary>
    public void Push(string route, IMessage message) => connection?.Push(route, message);

    /// <summary>Creates the record that other clients receive about the player.</summary>
    internal DefProto.Player CreatePlayerMessage()
    {
        var user = account.User;
        var role = user.Roles.FirstOrDefault();
        return new DefProto.Player
        {
            Uid = Uid,
            NickName = role?.NickName ?? user.NickName,
            Avatar = role?.Avatar ?? 0,
            Transform = Transform,
            State = State,
            Item = Item,
            Title = user.Title,
            IsMale = user.Sex == UserSex.UsMale,
        };
    }
}
