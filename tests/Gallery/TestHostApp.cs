using System.Collections.Concurrent;
using DefProto;

namespace Gallery;

/// <summary>A host app for tests, which stands in for the program around the game and records what the client reports.</summary>
public sealed class TestHostApp : IHostApp
{
    public StartParameters Start { get; init; } = new();

    /// <summary>The password that only the park owner's own program knows, or null for a guest.</summary>
    public string? OwnerPassword { get; set; }

    public CSLogin Credentials => new() { Account = Start.account, Password = OwnerPassword ?? Start.token };

    public ConcurrentQueue<(string Name, IReadOnlyDictionary<string, string> Fields)> Reports { get; } = [];

    public UserSex Sex { get; set; }

    public void SaveSex(UserSex sex) => Sex = sex;

    public int Look { get; set; }

    public void SaveAvatar(int avatar) => Look = avatar;

    /// <summary>Names of former park owners. The game asks the player whether they are one of them.</summary>
    public Queue<string> FormerOwners { get; } = [];

    public string? PossibleOwnerName => FormerOwners.TryPeek(out var name) ? name : null;

    /// <summary>The player's answers when asked whether they are a former owner.</summary>
    public List<bool> OwnerAnswers { get; } = [];

    public void AnswerOwnerQuestion(bool isFormerOwner)
    {
        FormerOwners.Dequeue();
        OwnerAnswers.Add(isFormerOwner);
    }

    public bool HasQuit { get; private set; }

    public void Quit() => HasQuit = true;

    public IReadOnlyList<string> Guests { get; set; } = [];

    public bool RunsPark => VisitedPark is null;

    public bool CanOpenPark => AddressForFriends is null;

    public string? AddressForFriends { get; private set; }

    public bool AdmitsOnlyFriends { get; set; }

    public ParkAddress? VisitedPark { get; set; }

    /// <summary>The friend's park that the player has decided to visit, or null.</summary>
    public ParkAddress? ParkToVisit { get; private set; }

    /// <summary>The message for players who enter the address of their own park.</summary>
    public string? OwnParkMessage { get; set; }

    public string? GetMessageIfOwnPark(string identity, ParkAddress address) => OwnParkMessage;

    public Task<string> OpenParkToFriends() => Task.FromResult($"乐园已开放。把地址发给朋友：{AddressForFriends = "10.0.0.1"}");

    public void VisitPark(ParkAddress park) => ParkToVisit = park;

    public void Track(string eventName, IReadOnlyDictionary<string, string> fields) => Reports.Enqueue((eventName, fields));

    public string SavePicture(string path) => path;

    public Func<string[], string> PingHandler { get; set; } = _ => "";

    public string RunPing(string[] arguments) => PingHandler(arguments);

    /// <summary>Simulates a payment. Takes the product's ID and the payment's number, and returns the order's number.</summary>
    public Func<int, long, string> PaymentHandler { get; set; } = (_, _) => throw new InvalidOperationException("Nobody pays here.");

    public string Pay(int rmb, int productId, string channel, long uuid) => PaymentHandler(productId, uuid);
}
