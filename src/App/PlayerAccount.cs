using System.Buffers.Binary;
using System.Net;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using System.Text.Json;
using DefProto;
using Engine;
using Google.Protobuf;
using Platform;
using Server;

namespace App;

/// <summary>The player's account on this computer.</summary>
/// <param name="Name">The account's number, which is its name in the player's own park.</param>
/// <param name="Key">The secret from which a different password is calculated for each park. It never leaves this computer.</param>
/// <param name="Secret">The password that earlier versions sent to all parks. Only the parks in <paramref name="Met"/> still receive it, to
/// replace it by a new one.</param>
/// <param name="Numbered">The parks that know the account by <paramref name="Name"/>. Other parks get a name that can't be guessed.</param>
/// <param name="Look">The ID of the player's avatar in parks that they enter for the first time, or 0 if they haven't chosen one.</param>
/// <param name="Sex">The player's gender. It is unknown until they choose one.</param>
internal sealed record PlayerAccount(
    string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null, string[]? Numbered = null, int Look = 0,
    UserSex Sex = UserSex.UsUnknown)
{
    /// <summary>
    /// Identifies the player's own park if it has no certificate. Earlier versions of the game used this value for all of the player's own
    /// parks.
    /// </summary>
    public const string OwnPark = "own park";

    /// <summary>Identifies another player's park on the same computer, as in earlier versions of the game.</summary>
    public static readonly string NeighboursPark = $"{IPAddress.Loopback}:{ParkServerOptions.DefaultPort}";

    public string[] Met { get; init; } = Met ?? [];

    /// <summary>Loads the account from a folder, or creates it at the first start.</summary>
    /// <param name="servers">The servers that the player has visited.</param>
    /// <param name="loss">A message for the player if the account file and all its copies are damaged. Otherwise, it's null.</param>
    public static PlayerAccount Load(string folder, KnownServers servers, out string? loss)
    {
        var file = FileIn(folder);
        // Keep backup copies, because a player without this file can't log in to their accounts any more.
        var copies = new BackupCopies(file, path => Read(path) is null ? null : 1);
        loss = copies.Restore(out var made) && made is null ? $"你的账号文件和备份都读不出来了，只好从头开始。\n损坏的文件留在：{copies.Damaged}" : null;
        string[] met = [.. servers.Fingerprints];
        var account = Read(file) switch
        {
            { Key.Length: > 0, Numbered: not null } known => known,
            { Key.Length: > 0 } old => (old with { Numbered = met }).Save(folder),
            { } old =>
                (old with { Key = NewKey(), Met = [NeighboursPark, .. met], Numbered = met }).Save(folder),
            _ => MakeNew().Save(folder),
        };
        copies.Renew(copy => File.Copy(file, copy));
        return account;
    }

    /// <summary>Returns the login for a park. If the player is new there, the park creates an account for it.</summary>
    /// <param name="park">The fingerprint of the park's certificate, or empty if it hasn't shown one.</param>
    /// <param name="server">The value by which earlier versions of the game identified the park.</param>
    /// <param name="before">The value by which the oldest versions identified it.</param>
    public CSLogin LogInto(string park, string server, string before) => new()
    {
        Account = Numbered!.Contains(server) || server.StartsWith($"{IPAddress.Loopback}:", StringComparison.Ordinal)
            ? Name
            : NameFor(server),
        Password = ProofFor(server),
        OldPassword = Met.Contains(server) ? Secret : before != server ? ProofFor(before) : "",
        LastingAccount = park.Length > 0 ? NameFor(park) : "",
        LastingPassword = park.Length > 0 ? ProofFor(park) : "",
    };

    /// <summary>
    /// Adds a proof to the login if the player owned this park before a friend took it over. Earlier versions of the game saved the key for
    /// the proof in a file.
    /// </summary>
    public CSLogin AsFormerHost(CSLogin login, string park, string folder)
    {
        var file = Path.Combine(folder, "park", "server.pfx");
        if (!File.Exists(file)) return login;
        try
        {
            using var certificate = X509CertificateLoader.LoadPkcs12FromFile(file, null);
            if (KnownServers.FingerprintOf(certificate) != park) return login;
            using var key = certificate.GetECDsaPrivateKey()!;
            var name = Encoding.UTF8.GetBytes(login.LastingAccount);
            return new CSLogin(login) { HostAccount = Name, HostProof = ByteString.CopyFrom(key.SignData(name, HashAlgorithmName.SHA256)) };
        }
        catch (CryptographicException)
        {
            // The file with the key is damaged, so log in without the proof.
            return login;
        }
    }

    /// <summary>Tells the park in this program which account belongs to its owner.</summary>
    /// <param name="name">The park's identity, usually its certificate's fingerprint.</param>
    public void Open(ParkOwner hosts, string name)
    {
        Login home = new(Name, ProofFor(name)), lasting = new(NameFor(name), ProofFor(name));
        // Include the logins from earlier versions of the game. With the last one, the player was a guest in another player's park on this
        // computer.
        hosts.IdentifyOwner(home, lasting, new(Name, ProofFor(OwnPark)), lasting, new(Name, ProofFor(NeighboursPark)));
    }

    /// <summary>Returns a copy of the account that remembers by which name a park knows the player.</summary>
    public PlayerAccount KnownAs(string name, string park) => (name == Name) == Numbered!.Contains(park) ? this
        : this with { Numbered = name == Name ? [.. Numbered!, park] : [.. Numbered!.Where(other => other != park)] };

    public PlayerAccount Save(string folder)
    {
        WholeFile.Write(FileIn(folder), JsonSerializer.Serialize(this), isSecret: true);
        return this;
    }

    /// <returns>The account, or null if the file is missing or damaged.</returns>
    private static PlayerAccount? Read(string file)
    {
        try
        {
            var read = File.Exists(file) ? JsonSerializer.Deserialize<PlayerAccount>(WholeFile.ReadText(file)) : null;
            return read is { Name.Length: > 0 } and ({ Key.Length: > 0 } or { Secret.Length: > 0 }) ? read : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static PlayerAccount MakeNew()
    {
        var number = RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000);
        return new PlayerAccount($"{number}", $"游客{number % 10000:D4}", NewKey(), Numbered: []);
    }

    private static string FileIn(string folder) => Path.Combine(folder, "account.json");

    private static string NewKey() => Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    /// <summary>
    /// Returns the account's name for a park. Other players can't guess it, so they can't take it before the player's first visit.
    /// </summary>
    private string NameFor(string park) => $"{BinaryPrimitives.ReadUInt64BigEndian(Hash($"name {park}")) % 1_000_000_000_000:D12}";

    /// <summary>Returns the account's password for a park. It doesn't work in any other park.</summary>
    private string ProofFor(string park) => Convert.ToHexString(Hash(park));

    private byte[] Hash(string server) => HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(server));
}
