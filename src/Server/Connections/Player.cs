using DefProto;
using Engine;
using Google.Protobuf;

namespace Server;

/// <summary>Someone in the park: a logged-in client, or a resident of the server's own.</summary>
public class Player(Account account, Connection? connection)
{
    private const float JumpHeight = 1.5f;

    public Account Account => account;

    public long Uid => account.Uid;

    public string Name => account.User.NickName;

    /// <summary>The host app that the player comes from; some offers differ.</summary>
    public string ClientType { get; init; } = "";

    /// <inheritdoc cref="Admission.Knows"/>
    internal bool IsKnown { get; init; }

    /// <summary>The kind of scene that the player begins in.</summary>
    public string FirstScene { get; set; } = "park";

    /// <summary>Which scene of that kind; 0 for any.</summary>
    public long FirstSceneUid { get; set; }

    /// <summary>The scene that the player stands in, or none.</summary>
    public Scene? Scene { get; internal set; }

    /// <summary>Where the player stands and how they move, as others see them.</summary>
    public PlayerTransform Transform { get; set; } = new() { Position = Vector3.Zero };

    /// <summary>
    /// The kind of scene in which that is. In one of another kind they begin at its start, or where they left it for a
    /// game.
    /// </summary>
    public string Ground { get; set; } = "";

    /// <summary>Where they stood when they last left a scene that is open to all, one for each kind.</summary>
    internal Dictionary<string, LastPlace> LastPlaces { get; } = [];

    /// <summary>What they have begun last, with the uids of all who did, and when.</summary>
    internal (string Deed, long[] Together, DateTimeOffset Time)? Last { get; set; }

    public PlayerState State { get; } = new();

    public PlayerItem Item { get; } = new();

    /// <summary>The player whose client moves this one, when it is a bot of a game.</summary>
    public Player? Keeper { get; set; }

    /// <summary>Their line is lost, or they have logged in anew: they have not chosen to leave what they are doing.</summary>
    internal bool IsCutOff { get; set; }

    public Vector3 Position => Transform.Position;

    /// <summary>How they stand there, for those who look for a place beside them: on the ground, also while they jump.</summary>
    internal virtual StandingPerson Stander => new(
        Scene?.Map.Ground.FindNearest(Position, JumpHeight, out var ground) == true ? ground : Position,
        Vector3.Transform(Vector3.UnitZ, Angle.Yaw(Transform.Rotation)), Watches: true);

    internal Connection? Connection => connection;

    /// <summary>Tells the player something. It goes out when the present piece of work is done, after its reply.</summary>
    public void Push(string route, IMessage message) => connection?.Push(route, message);

    /// <summary>The player as others get to know them when they meet.</summary>
    internal DefProto.Player Describe()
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
