using System.Collections.Concurrent;
using DefProto;

namespace Gallery;

/// <summary>Stands around a client that nobody plays, and remembers what it reports.</summary>
public sealed class QuietHost : IHostApp
{
    public StartParameters Start { get; init; } = new();

    /// <summary>What only the program has in which a park runs; none for its guests.</summary>
    public string? Pass { get; set; }

    public CSLogin Credentials => new() { Account = Start.account, Password = Pass ?? Start.token };

    public ConcurrentQueue<(string Name, IReadOnlyDictionary<string, string> Fields)> Reports { get; } = [];

    public UserSex Sex { get; set; }

    public void KeepSex(UserSex sex) => Sex = sex;

    public int Look { get; set; }

    public void KeepLook(int avatar) => Look = avatar;

    /// <summary>Those whose park this player may have opened, one after the other.</summary>
    public Queue<string> Owners { get; } = [];

    public string? Supposed => Owners.TryPeek(out var name) ? name : null;

    /// <summary>What the player has said of them.</summary>
    public List<bool> Answers { get; } = [];

    public void Answer(bool isThey)
    {
        Owners.Dequeue();
        Answers.Add(isThey);
    }

    public bool HasQuit { get; private set; }

    public void Quit() => HasQuit = true;

    public IReadOnlyList<string> Guests { get; set; } = [];

    public bool HasPark => Visited is null;

    public bool CanOpenPark => OpenAddress is null;

    public string? OpenAddress { get; private set; }

    public ParkAddress? Visited { get; set; }

    /// <summary>The friend's park into which the player has gone.</summary>
    public ParkAddress? Left { get; private set; }

    /// <summary>What is said of an address that leads to the player's own park.</summary>
    public string? Own { get; set; }

    public string? GreetOwner(string reached) => Own;

    public Task<string> OpenPark() => Task.FromResult($"乐园已开放。把地址发给朋友：{OpenAddress = "10.0.0.1"}");

    public void Visit(ParkAddress park) => Left = park;

    public void Track(string eventName, IReadOnlyDictionary<string, string> fields) => Reports.Enqueue((eventName, fields));

    public string SavePicture(string path) => path;

    public Func<string[], string> Pinger { get; set; } = _ => "";

    public string Ping(string[] arguments) => Pinger(arguments);

    /// <summary>Takes payments: gets the product and the payment's number, and gives that of the order.</summary>
    public Func<int, long, string> Till { get; set; } = (_, _) => throw new InvalidOperationException("Nobody pays here.");

    public string Pay(int rmb, int product, string channel, long uuid) => Till(product, uuid);
}
