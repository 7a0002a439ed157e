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
/// <param name="Secret">The password that earlier versions of the game used for all parks.</param>
/// <param name="Met">The parks that may still know <paramref name="Secret"/> as the password.</param>
/// <param name="Numbered">The parks that know the account by <paramref name="Name"/>. In other parks, it has a name that can't be
/// guessed.</param>
/// <param name="Look">The ID of the player's avatar in parks that they enter for the first time, or 0 if they haven't chosen one.</param>
/// <param name="Sex">The player's gender. It is unknown until they choose one.</param>
internal sealed record PlayerAccount(
    string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null, string[]? Numbered = null, int Look = 0,
    UserSex Sex = UserSex.UsUnknown)
{
    /// <summary>The identity of the player's own park if it has no certificate.</summary>
    public const string OwnPark = "own park";

    /// <summary>The identity that earlier versions of the game gave to another player's park on the same computer.</summary>
    public static readonly string OtherLocalPark = $"{IPAddress.Loopback}:{ParkServerOptions.DefaultPort}";

    public string[] Met { get; init; } = Met ?? [];

    /// <summary>Loads the account from a folder, or creates it when the game is first started.</summary>
    /// <param name="servers">The servers that the player has visited.</param>
    /// <param name="lossMessage">A message for the player if the account file and all its copies are damaged, or null.</param>
    public static PlayerAccount Load(string folder, KnownServers servers, out string? lossMessage)
    {
        var file = GetFilePath(folder);
        // Keep backup copies, because a player without this file can't log in to their accounts any more.
        var copies = new BackupCopies(file, path => TryRead(path) is null ? null : 1);
        lossMessage = copies.RestoreIfDamaged(out var copyTime) && copyTime is null
            ? $"你的账号文件和备份都读不出来了，只好从头开始。\n损坏的文件留在：{copies.DamagedPath}" : null;
        string[] visitedServers = [.. servers.Fingerprints];
        var account = TryRead(file) switch
        {
            { Key.Length: > 0, Numbered: not null } known => known,
            { Key.Length: > 0 } old => (old with { Numbered = visitedServers }).Save(folder),
            { } old =>
                (old with { Key = CreateKey(), Met = [OtherLocalPark, .. visitedServers], Numbered = visitedServers }).Save(folder),
            _ => CreateAccount().Save(folder),
        };
        copies.UpdateCopies(copy => File.Copy(file, copy));
        return account;
    }

    /// <summary>Returns the login for a park. If the player is new there, the park creates an account for it.</summary>
    /// <param name="fingerprint">The fingerprint of the park's certificate, or empty if it hasn't shown one.</param>
    /// <param name="legacyIdentity">The value by which earlier versions of the game identified the park.</param>
    /// <param name="oldestIdentity">The value by which the oldest versions identified it.</param>
    public CSLogin CreateLogin(string fingerprint, string legacyIdentity, string oldestIdentity) => new()
    {
        Account = Numbered!.Contains(legacyIdentity) || legacyIdentity.StartsWith($"{IPAddress.Loopback}:", StringComparison.Ordinal)
            ? Name
            : GetNameForPark(legacyIdentity),
        Password = GetPasswordForPark(legacyIdentity),
        OldPassword = Met.Contains(legacyIdentity) ? Secret : oldestIdentity != legacyIdentity ? GetPasswordForPark(oldestIdentity) : "",
        LastingAccount = fingerprint.Length > 0 ? GetNameForPark(fingerprint) : "",
        LastingPassword = fingerprint.Length > 0 ? GetPasswordForPark(fingerprint) : "",
    };

    /// <summary>Adds a proof that the player once owned this park, if the park's certificate is still stored on this computer.</summary>
    public CSLogin AddFormerOwnerProof(CSLogin login, string fingerprint, string dataFolder)
    {
        var file = Path.Combine(dataFolder, "park", "server.pfx");
        if (!File.Exists(file)) return login;
        try
        {
            using var certificate = X509CertificateLoader.LoadPkcs12FromFile(file, null);
            if (KnownServers.GetFingerprint(certificate) != fingerprint) return login;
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
    /// <param name="parkIdentity">The park's identity, usually its certificate's fingerprint.</param>
    public void RegisterAsOwner(ParkOwner parkOwner, string parkIdentity)
    {
        Login home = new(Name, GetPasswordForPark(parkIdentity)),
        permanent = new(GetNameForPark(parkIdentity), GetPasswordForPark(parkIdentity));
        // Include the logins with which the player may have entered this park before.
        parkOwner.IdentifyOwner(
            home, permanent, new(Name, GetPasswordForPark(OwnPark)), permanent, new(Name, GetPasswordForPark(OtherLocalPark)));
    }

    /// <summary>Returns a copy of the account that remembers the player's account name in a park.</summary>
    public PlayerAccount WithNameInPark(string accountName, string parkIdentity) =>
        (accountName == Name) == Numbered!.Contains(parkIdentity) ? this
        : this with { Numbered = accountName == Name
            ? [.. Numbered!, parkIdentity] : [.. Numbered!.Where(other => other != parkIdentity)] };

    public PlayerAccount Save(string folder)
    {
        AtomicFile.Write(GetFilePath(folder), JsonSerializer.Serialize(this), isSecret: true);
        return this;
    }

    /// <summary>Reads the account from a file. Returns null if the file is missing or damaged.</summary>
    private static PlayerAccount? TryRead(string file)
    {
        try
        {
            var read = File.Exists(file) ? JsonSerializer.Deserialize<PlayerAccount>(AtomicFile.ReadText(file)) : null;
            return read is { Name.Length: > 0 } and ({ Key.Length: > 0 } or { Secret.Length: > 0 }) ? read : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static PlayerAccount CreateAccount()
    {
        var number = RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000);
        return new PlayerAccount($"{number}", $"游客{number % 10000:D4}", CreateKey(), Numbered: []);
    }

    private static string GetFilePath(string folder) => Path.Combine(folder, "account.json");

    private static string CreateKey() => Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    /// <summary>
    /// Returns the account's name for a park. Other players can't guess it, so they can't take it before the player's first visit.
    /// </summary>
    private string GetNameForPark(string parkIdentity) =>
        $"{BinaryPrimitives.ReadUInt64BigEndian(HashWithKey($"name {parkIdentity}")) % 1_000_000_000_000:D12}";

    /// <summary>Returns the account's password for a park. It doesn't work in any other park.</summary>
    private string GetPasswordForPark(string parkIdentity) => Convert.ToHexString(HashWithKey(parkIdentity));

    private byte[] HashWithKey(string text) => HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(text));
}
