using DefProto;

namespace Client;

/// <summary>The program around the game: it knows the player, keeps reports, takes payments and ends it all.</summary>
public interface IHostApp
{
    StartParameters Start { get; }

    /// <summary>What opens the player's account on the server that the game is connected with, and nowhere else.</summary>
    CSLogin Credentials => new() { Account = Start.account, Password = Start.token };

    /// <summary>By what name that server knows the account; empty where it is of an earlier version.</summary>
    void KeepAccount(string name) { }

    /// <summary>
    /// Whose park the player has opened, who may be they themselves: their computer may be new, and the park can't tell. None when it knows
    /// them.
    /// </summary>
    string? Supposed => null;

    /// <summary>The player says whether they are the one who is <see cref="Supposed"/>. There may be another one then.</summary>
    void Answer(bool isThey) { }

    /// <summary>The player has another name from now on.</summary>
    void KeepName(string name) { }

    /// <summary>What the player has chosen to be, in whatever park; unknown before they have.</summary>
    UserSex Sex => UserSex.UsUnknown;

    void KeepSex(UserSex sex) { }

    /// <summary>The free look that the player has chosen last, in whatever park; 0 for who has never chosen one.</summary>
    int Look => 0;

    void KeepLook(int avatar) { }

    /// <summary>Where the park is that the player visits; none in their own.</summary>
    ParkAddress? Visited => null;

    /// <summary>Whoever finds their own park at an address has only tried it.</summary>
    /// <param name="reached">Whom they have found, as <see cref="Platform.TcpConnector.Recognise"/> has it.</param>
    /// <returns>What they read then; nothing when the park is another's.</returns>
    string? GreetOwner(string reached) => null;

    /// <summary>The players who are in this player's own park, and have to leave when it closes.</summary>
    IReadOnlyList<string> Guests => [];

    /// <summary>The park runs in this program: nobody else can close it.</summary>
    bool HasPark => false;

    /// <summary>It does, and is still closed to friends.</summary>
    bool CanOpenPark => false;

    /// <summary>What friends need to come into the player's own park; none while it is closed to them.</summary>
    string? OpenAddress => null;

    /// <summary>Lets friends into the player's own park, where everything goes on meanwhile.</summary>
    /// <returns>How they come in, for the player to read.</returns>
    Task<string> OpenPark() => Task.FromResult("");

    /// <summary>True once, after the player has opened their park to others.</summary>
    bool TakeOpening() => false;

    /// <summary>True once in each park, when the player comes in.</summary>
    bool TakeArrival() => false;

    /// <summary>What has become of a player's own files, told once; none when all is well.</summary>
    string? TakeLoss() => null;

    /// <summary>Ends a visit: the game begins again in the player's own park.</summary>
    void GoHome() => Quit();

    /// <summary>The game begins again in a friend's park.</summary>
    void Visit(ParkAddress park) => Quit();

    void Quit();

    /// <summary>Keeps a report. Called on a thread of its own, one at a time.</summary>
    void Track(string eventName, IReadOnlyDictionary<string, string> fields);

    /// <summary>Puts a copy of a picture where the player keeps pictures.</summary>
    /// <returns>Where it lies now.</returns>
    /// <exception cref="IOException">It can't be written there.</exception>
    string SavePicture(string path);

    /// <summary>Runs the system's ping, on the caller's thread.</summary>
    /// <returns>What it wrote.</returns>
    /// <exception cref="System.ComponentModel.Win32Exception">There is none here.</exception>
    string Ping(string[] arguments);

    /// <summary>Takes a payment, in hundredths of a yuan.</summary>
    /// <returns>The number of the order.</returns>
    /// <exception cref="InvalidOperationException">The payment was refused; says why.</exception>
    string Pay(int rmb, int product, string channel, long uuid);
}
