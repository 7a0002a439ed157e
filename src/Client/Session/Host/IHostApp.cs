using DefProto;

namespace Client;

/// <summary>The program around the game. It knows the player, saves reports, accepts payments, and can end the game.</summary>
public interface IHostApp
{
    StartParameters Start { get; }

    /// <summary>The player's login, which is valid only for the current server.</summary>
    CSLogin Credentials => new() { Account = Start.account, Password = Start.token };

    /// <summary>Saves the name of the player's account on the current server.</summary>
    /// <param name="name">The account name, or an empty text if the server is too old to send it.</param>
    void SaveAccountName(string name) { }

    /// <summary>The name of a former park owner, if the player must be asked whether they are that person. Otherwise null.</summary>
    string? PossibleOwnerName => null;

    /// <summary>Saves whether the player is the former owner named by <see cref="PossibleOwnerName"/>.</summary>
    void AnswerOwnerQuestion(bool isFormerOwner) { }

    void SaveName(string name) { }

    /// <summary>The gender that the player has chosen. It is the same in all parks, and unknown until they choose one.</summary>
    UserSex Sex => UserSex.UsUnknown;

    void SaveSex(UserSex sex) { }

    /// <summary>The ID of the free avatar that the player last chose, or 0 if they have never chosen one.</summary>
    int Look => 0;

    void SaveAvatar(int avatar) { }

    /// <summary>The address of the friend's park that the player is visiting, or null in their own park.</summary>
    ParkAddress? VisitedPark => null;

    /// <summary>Returns a message if the player has entered the address of their own park, and null for any other park.</summary>
    /// <param name="identity">The identity of the park at that address, from <see cref="Platform.TcpConnector.IdentifyServer"/>.</param>
    string? GetMessageIfOwnPark(string identity, ParkAddress address) => null;

    /// <summary>The names of all guests in the player's own park.</summary>
    IReadOnlyList<string> Guests => [];

    /// <summary>Whether the current park runs in this program.</summary>
    bool RunsPark => false;

    /// <summary>Whether the park runs in this program, and is closed to friends.</summary>
    bool CanOpenPark => false;

    /// <summary>The address with which friends can enter the player's park, or null while it is closed to them.</summary>
    string? AddressForFriends => null;

    /// <summary>An IPv6 address of the player's park, which may work for friends on other networks, or null.</summary>
    string? IPv6AddressForFriends => null;

    /// <summary>Whether everybody except the player's friends needs permission to be in the player's park.</summary>
    bool AdmitsOnlyFriends
    {
        get => false;
        set { }
    }

    /// <summary>Opens the player's own park to friends while the game continues. Returns instructions on how friends can enter.</summary>
    Task<string> OpenParkToFriends() => Task.FromResult("");

    /// <summary>If the game was started with the park open to friends, returns true on the first call only.</summary>
    bool IsFirstCallAfterOpeningPark() => false;

    /// <summary>Returns true only on the first call after the player has entered a park.</summary>
    bool IsFirstCallAfterEnteringPark() => false;

    /// <summary>
    /// Returns a message about a problem at the start, such as a damaged file, or null. Each message is returned only once.
    /// </summary>
    string? TakeStartupMessage() => null;

    /// <summary>Ends a visit, and restarts the game in the player's own park.</summary>
    void ReturnToOwnPark() => Quit();

    /// <summary>Restarts the game in a friend's park.</summary>
    void VisitPark(ParkAddress park) => Quit();

    void Quit();

    /// <summary>Saves a report. This is always called on a separate thread, for one report at a time.</summary>
    void Track(string eventName, IReadOnlyDictionary<string, string> fields);

    /// <summary>Copies a picture to the player's picture folder, and returns the path of the copy.</summary>
    /// <exception cref="IOException">Thrown if the picture can't be saved.</exception>
    string SavePicture(string path);

    /// <summary>Runs the system's ping command on the current thread, and returns its output.</summary>
    /// <exception cref="System.ComponentModel.Win32Exception">Thrown if the system has no ping command.</exception>
    string RunPing(string[] arguments);

    /// <summary>Charges the player, and returns the order number.</summary>
    /// <param name="rmb">The price in hundredths of a yuan.</param>
    /// <exception cref="InvalidOperationException">Thrown if the payment was refused. The message contains the reason.</exception>
    string Pay(int rmb, int productId, string channel, long uuid);
}
