using System.Collections.Concurrent;
using DefProto;

namespace Gallery;

/// <summary>A host app for tests, which stands in for the program around the game and records what the client reports.</summary>
public sealed class QuietHost : IHostApp
{
    public StartParameters Start { get; init; } = new();

    /// <summary>The password that only the park owner's own program knows, or null for a guest.</summary>
    public string? Pass { get; set; }

    public CSLogin Credentials => new() { Account = Start.account, Password = Pass ?? Start.token };

    public ConcurrentQueue<(string Name, IReadOnlyDictionary<string, string> Fields)> Reports { get; } = [];

    public UserSex Sex { get; set; }

    public void KeepSex(UserSex sex) => Sex = sex;

    public int Look { get; set; }

    public void KeepLook(int avatar) => Look = avatar;

    /// <summary>Former owners of the park, one of whom this player may be. The game asks about them one after the other.</summary>
    public Queue<string> Owners { get; } = [];

    public string? Supposed => Owners.TryPeek(out var name) ? name : null;

    /// <summary>The player's answers to the question whether they are a former owner.</summary>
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

    /// <summary>The friend's park that the player has decided to visit, or null.</summary>
    public ParkAddress? Left { get; private set; }

    /// <summary>The message for players who enter the address of their own park.</summary>
    public string? Own { get; set; }

    public string? GreetOwner(string reached) => Own;

    public Task<string> OpenPark() => Task.FromResult($"乐园已开放。把地址发给朋友：{OpenAddress = "10.0.0.1"}");

    public void Visit(ParkAddress park) => Left = park;

    public void Track(string eventName, IReadOnlyDictionary<string, string> fields) => Reports.Enqueue((eventName, fields));

    public string SavePicture(string path) => path;

    public Func<string[], string> Pinger { get; set; } = _ => "";

    public string Ping(string[] arguments) => Pinger(arguments);

    /// <summary>Handles payments in a test. Receives the product's ID and the payment's number, and returns the order's number.</summary>
    public Func<int, long, string> Till { get; set; } = (_, _) => throw new InvalidOperationException("Nobody pays here.");

    public string Pay(int rmb, int product, string channel, long uuid) => Till(product, uuid);
}
