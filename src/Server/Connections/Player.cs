using DefProto;
using Google.Protobuf;

namespace Server;

/// <summary>Someone in the park: a logged-in client, or a resident of the server's own.</summary>
public class Player
{
    private readonly Connection? connection;

    public Player(Account account, Connection? connection)
    {
        Account = account;
        this.connection = connection;
    }

    public Account Account { get; }

    public long Uid => Account.User.Uid;

    /// <summary>The scene that the player stands in, or none.</summary>
    public Scene? Scene { get; internal set; }

    /// <summary>Where the player stands and how they move, as others see them.</summary>
    public PlayerTransform Transform { get; set; } = new() { Position = new DefProto.Vector3() };

    public PlayerState State { get; set; } = new();

    public PlayerItem Item { get; set; } = new();

    public System.Numerics.Vector3 Position => new(Transform.Position.X, Transform.Position.Y, Transform.Position.Z);

    public void Push(string route, IMessage message) => connection?.Push(route, message);

    /// <summary>The player as others get to know them when they meet.</summary>
    public DefProto.Player Describe() => new()
    {
        Uid = Uid,
        NickName = Account.User.Roles.FirstOrDefault()?.NickName ?? Account.User.NickName,
        Avatar = Account.User.Roles.FirstOrDefault()?.Avatar ?? 0,
        Transform = Transform,
        State = State,
        Item = Item,
        Title = Account.User.Title,
        IsMale = Account.User.Sex == UserSex.UsMale,
    };

    internal void Send(byte[] frame) => connection?.Send(frame);

    internal bool IsOn(Connection other) => connection == other;

    internal void Close() => connection?.Close();
}
