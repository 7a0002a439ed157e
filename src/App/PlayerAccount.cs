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

/// <summary>Who plays on this machine.</summary>
/// <param name="Name">The number under which the player's own park knows them.</param>
/// <param name="Key">It never leaves this machine: each park gets a proof of its own, which opens the account nowhere else.</param>
/// <param name="Secret">
/// What older accounts showed to all parks; only those in <paramref name="Met"/> see it once more, to change to a proof.
/// </param>
/// <param name="Numbered">The parks that know the player by that number; to others nobody can take it before they come.</param>
/// <param name="Look">What they come in where they are new; 0 before they have chosen.</param>
/// <param name="Sex">Unknown before they have chosen.</param>
internal sealed record PlayerAccount(
    string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null, string[]? Numbered = null, int Look = 0,
    UserSex Sex = UserSex.UsUnknown)
{
    /// <summary>What earlier versions called the player's own park. One that has no certificate is still called so.</summary>
    public const string OwnPark = "own park";

    /// <summary>What they called one that somebody else had opened on this machine.</summary>
    public static readonly string NeighboursPark = $"{IPAddress.Loopback}:{ParkServerOptions.DefaultPort}";

    public string[] Met { get; init; } = Met ?? [];

    /// <summary>The account that lies in a folder. The first start makes it.</summary>
    /// <param name="servers">Those that an older account has been to.</param>
    /// <param name="loss">What the player should know about how it was found; none when all is well.</param>
    public static PlayerAccount Load(string folder, KnownServers servers, out string? loss)
    {
        var file = FileIn(folder);
        // All that the player owns hangs on these few letters.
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

    /// <summary>What opens the player's account in a park, or makes it there.</summary>
    /// <param name="park">The park's certificate, by its fingerprint; empty for one that has shown none.</param>
    /// <param name="server">What earlier versions go by: the same, or an address on this machine.</param>
    /// <param name="before">What still earlier ones went by.</param>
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
    /// Who has given their park away may find it at a friend's. Earlier versions kept its key in a file, which proves that it was theirs.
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
            // It is damaged.
            return login;
        }
    }

    /// <summary>Makes the park that runs in this program the player's own, whoever they have been in it.</summary>
    /// <param name="name">Its certificate, by its fingerprint.</param>
    public void Open(ParkOwner hosts, string name)
    {
        Login home = new(Name, ProofFor(name)), lasting = new(NameFor(name), ProofFor(name));
        // By their number earlier versions know their own player, and last of all one who was in the park of somebody else on this machine.
        hosts.IdentifyOwner(home, lasting, new(Name, ProofFor(OwnPark)), lasting, new(Name, ProofFor(NeighboursPark)));
    }

    /// <summary>The player, once a park has told by what name it knows them.</summary>
    public PlayerAccount KnownAs(string name, string park) => (name == Name) == Numbered!.Contains(park) ? this
        : this with { Numbered = name == Name ? [.. Numbered!, park] : [.. Numbered!.Where(other => other != park)] };

    public PlayerAccount Save(string folder)
    {
        WholeFile.Write(FileIn(folder), JsonSerializer.Serialize(this), isSecret: true);
        return this;
    }

    /// <returns>None when there is no file, or a damaged one.</returns>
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

    /// <summary>A name that nobody can know, and take, before the player has been there.</summary>
    private string NameFor(string park) => $"{BinaryPrimitives.ReadUInt64BigEndian(Hash($"name {park}")) % 1_000_000_000_000:D12}";

    /// <summary>What proves the player to a park, and to no other.</summary>
    private string ProofFor(string park) => Convert.ToHexString(Hash(park));

    private byte[] Hash(string server) => HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(server));
}
