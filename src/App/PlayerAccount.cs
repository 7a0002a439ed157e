using System.Buffers.Binary;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using DefProto;
using Engine;
using Platform;
using Server;

namespace App;

/// <summary>Who plays on this machine.</summary>
/// <param name="Name">The number under which the player's own park knows them.</param>
/// <param name="Key">It never leaves this machine: each park gets a proof of its own, which opens the account nowhere else.</param>
/// <param name="Secret">
/// What older accounts showed to all parks; only those in <paramref name="Met"/> see it once more, to change to a proof.
/// </param>
/// <param name="Numbered">Other parks that know the player by that number as well, from earlier versions.</param>
/// <param name="Look">What they come in where they are new; 0 before they have chosen.</param>
/// <param name="Sex">Unknown before they have chosen.</param>
internal sealed record PlayerAccount(
    string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null, string[]? Numbered = null, int Look = 0,
    UserSex Sex = UserSex.UsUnknown)
{
    /// <summary>The player's own park as a server. It runs in this program, so no other can be taken for it.</summary>
    public const string OwnPark = "own park";

    public string[] Met { get; init; } = Met ?? [];

    /// <summary>The account that lies in a folder. The first start makes it.</summary>
    /// <param name="servers">Those that an older account has been to.</param>
    /// <param name="loss">What the player should know about how it was found; none when all is well.</param>
    public static PlayerAccount Load(string folder, KnownServers servers, out string? loss)
    {
        var file = FileIn(folder);
        // All that the player owns hangs on these few letters.
        var copies = new SpareCopies(file, path => Read(path) is null ? null : 1);
        loss = copies.Restore(out var made) && made is null ? $"你的账号文件和备份都读不出来了，只好从头开始。\n损坏的文件留在：{copies.Damaged}" : null;
        string[] met = [.. servers.Fingerprints];
        var account = Read(file) switch
        {
            { Key.Length: > 0, Numbered: not null } known => known,
            { Key.Length: > 0 } old => (old with { Numbered = met }).Save(folder),
            { } old =>
                (old with { Key = NewKey(), Met = [$"127.0.0.1:{ParkServerOptions.UsualPort}", .. met], Numbered = met }).Save(folder),
            _ => MakeNew().Save(folder),
        };
        copies.Renew(copy => File.Copy(file, copy));
        return account;
    }

    /// <summary>
    /// The account's name on a server. Whoever plays along learns it, and could take it in a park where the player has never been:
    /// there it is another one.
    /// </summary>
    public string NameFor(string server) =>
        server == OwnPark || server.StartsWith($"{IPAddress.Loopback}:", StringComparison.Ordinal) || Numbered!.Contains(server) ? Name
        : $"{BinaryPrimitives.ReadUInt64BigEndian(Hash($"name {server}")) % 1_000_000_000_000:D12}";

    /// <summary>What proves the account to a server, and to no other.</summary>
    public string ProofFor(string server) => Convert.ToHexString(Hash(server));

    /// <summary>What proved it to a server before; empty when nothing else did.</summary>
    public string OldProofFor(string server) => Met.Contains(server) ? Secret : "";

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

    private byte[] Hash(string server) => HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(server));
}
