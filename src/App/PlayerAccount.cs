using System.Buffers.Binary;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;
using Platform;
using Server;

namespace App;

/// <summary>Who plays on this machine.</summary>
/// <param name="Name">The number under which the player's own park knows them.</param>
/// <param name="Key">It never leaves this machine: each park gets a proof of its own, which opens the account nowhere else.</param>
/// <param name="Secret">What older accounts showed to all parks; only those in <paramref name="Met"/> see it once more, to change to a proof.</param>
/// <param name="Numbered">Other parks that know the player by that number as well, from earlier versions.</param>
internal sealed record PlayerAccount(
    string Name, string NickName, string Key = "", string Secret = "", string[]? Met = null, string[]? Numbered = null)
{
    public string[] Met { get; init; } = Met ?? [];

    /// <summary>The account that lies in a folder. The first start makes it.</summary>
    /// <param name="servers">Those that an older account has been to.</param>
    public static PlayerAccount Load(string folder, KnownServers servers)
    {
        var file = Path.Combine(folder, "account.json");
        var copy = file + ".copy";
        if (File.Exists(file))
        {
            if (Read(file, servers) is { } known)
            {
                // All that the player owns hangs on these few letters.
                if (!File.Exists(copy)) Save(copy, known);
                return known;
            }
            File.Move(file, file + ".damaged", overwrite: true);
            Console.Error.WriteLine($"{file} can't be read and was put aside as {file}.damaged.");
        }
        // It may have gone missing at the last start, between the two steps of putting it right.
        if (File.Exists(copy))
        {
            if (Read(copy, servers) is { } spare) return Save(file, spare);
            File.Delete(copy);
        }
        var number = RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000);
        return Save(file, new PlayerAccount($"{number}", $"游客{number % 10000:D4}", NewKey(), Numbered: []));
    }

    /// <summary>
    /// The account's name on a server. Whoever plays along learns it, and could take it in a park where the player has never been:
    /// there it is another one.
    /// </summary>
    public string NameFor(string server) =>
        server.StartsWith($"{IPAddress.Loopback}:", StringComparison.Ordinal) || Numbered!.Contains(server) ? Name
        : $"{BinaryPrimitives.ReadUInt64BigEndian(Hash($"name {server}")) % 1_000_000_000_000:D12}";

    /// <summary>What proves the account to a server, and to no other.</summary>
    public string ProofFor(string server) => Convert.ToHexString(Hash(server));

    /// <summary>What proved it to a server before; empty when nothing else did.</summary>
    public string OldProofFor(string server) => Met.Contains(server) ? Secret : "";

    /// <returns>None when the file is damaged.</returns>
    private static PlayerAccount? Read(string file, KnownServers servers)
    {
        string[] met = [.. servers.Fingerprints];
        try
        {
            return JsonSerializer.Deserialize<PlayerAccount>(File.ReadAllText(file)) switch
            {
                { Name.Length: > 0, Key.Length: > 0, Numbered: not null } known => known,
                { Name.Length: > 0, Key.Length: > 0 } old => Save(file, old with { Numbered = met }),
                { Name.Length: > 0, Secret.Length: > 0 } old =>
                    Save(file, old with { Key = NewKey(), Met = [$"127.0.0.1:{ParkServerOptions.UsualPort}", .. met], Numbered = met }),
                _ => null,
            };
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private byte[] Hash(string server) => HMACSHA256.HashData(Encoding.UTF8.GetBytes(Key), Encoding.UTF8.GetBytes(server));

    private static string NewKey() => Convert.ToHexString(RandomNumberGenerator.GetBytes(24));

    private static PlayerAccount Save(string file, PlayerAccount account)
    {
        WholeFile.Write(file, JsonSerializer.Serialize(account), isSecret: true);
        return account;
    }
}
