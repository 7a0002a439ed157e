using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;
using Platform;
using Server;

namespace App;

/// <summary>Who plays on this machine.</summary>
/// <param name="Key">It never leaves this machine: each park gets a proof of its own, which opens the account nowhere else.</param>
/// <param name="Secret">What older accounts showed to all parks; only those in <paramref name="Met"/> see it once more, to change to a proof.</param>
internal sealed record PlayerAccount(string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null)
{
    public string[] Met { get; init; } = Met ?? [];

    /// <summary>The account that lies in a folder. The first start makes it.</summary>
    /// <param name="servers">Those that an older account has been to.</param>
    /// <param name="loss">What the player should know about how it was found; none when all is well.</param>
    public static PlayerAccount Load(string folder, KnownServers servers, out string? loss)
    {
        var file = Path.Combine(folder, "account.json");
        // All that the player owns hangs on these few letters.
        var copies = new SpareCopies(file, path => Read(path) is null ? null : 1);
        loss = copies.Restore(out var made) && made is null ? $"你的账号文件和备份都读不出来了，只好从头开始。\n损坏的文件留在：{copies.Damaged}" : null;
        var account = Read(file) switch
        {
            { Key.Length: > 0 } known => known,
            { } old => Save(file, old with { Key = NewKey(), Met = [$"127.0.0.1:{ParkServerOptions.UsualPort}", .. servers.Fingerprints] }),
            _ => Save(file, MakeNew()),
        };
        copies.Renew(copy => File.Copy(file, copy));
        return account;
    }

    /// <summary>What proves the account to a server, and to no other.</summary>
    public string ProofFor(string server) => Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(server)));

    /// <summary>What proved it to a server before; empty when nothing else did.</summary>
    public string OldProofFor(string server) => Met.Contains(server) ? Secret : "";

    /// <returns>None when there is no file, or a damaged one.</returns>
    private static PlayerAccount? Read(string file)
    {
        try
        {
            var read = File.Exists(file) ? JsonSerializer.Deserialize<PlayerAccount>(File.ReadAllText(file)) : null;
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
        return new PlayerAccount($"{number}", $"游客{number % 10000:D4}", NewKey());
    }

    private static string NewKey() => Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    private static PlayerAccount Save(string file, PlayerAccount account)
    {
        WholeFile.Write(file, JsonSerializer.Serialize(account), isSecret: true);
        return account;
    }
}
