/*
 * Sends random requests to a server and lets each one fail after its work is done, to check that
 * the objects in memory are then as they were before. Describe turns these objects into text by
 * reflection, starting from two private fields of ParkServer, and Difference cuts out the place
 * where two such texts part. Each request is sent twice, first within a call that throws and then
 * on its own, so that the state moves on from round to round. The random numbers start from a
 * fixed seed.
 */
using System.Reflection;
using System.Text;
using DefProto;
using Google.Protobuf;

namespace Server.Tests;

public class WholeOrNotTests
{
    /// <summary>
    /// GetFields leaves out the private fields of base types, so FieldsOf asks each type for its
    /// own; DeclaredOnly keeps inherited ones from appearing twice.
    /// </summary>
    private const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>
    /// Kept between calls of Describe, which runs several times in each round.
    /// </summary>
    private readonly Dictionary<System.Type, FieldInfo[]> fields = [];

    /// <summary>Every request may fail when all but the last of its work is done, as it does when the disk is full.</summary>
    [Fact]
    public void A_request_that_fails_changes_nothing_in_memory()
    {
        using var test = new TestServer();
        var random = new Random(1);
        var players = new[] { "安娜", "本", "卡尔" }.Select(name => (Name: name, Client: test.Connect())).ToArray();
        var routes = HostileClientTests.Routes();
        var changes = 0;
        for (var i = 0; i < 1200; i++)
        {
            var (name, player) = players[random.Next(players.Length)];
            // In rounds 0 to 2, 20 to 22 and so on, the chosen player enters and joins, perhaps
            // again; other requests may come from players who have not done so yet.
            if (i % 20 < 3)
            {
                player.Enter(name);
                player.Join();
            }
            var (route, request) = routes[random.Next(routes.Length)];
            var message = AnyMessage.Make(request, random);
            var before = Describe(test.Park);
            Assert.Throws<IOException>(() => test.Park.Do(() =>
            {
                player.Link.Request<CSPing>(route, message, null);
                // Counted before the throw: only rounds in which the request did change something
                // prove that the change was undone.
                if (Describe(test.Park) != before) changes++;
                throw new IOException("The disk is full.");
            }));
            if (Describe(test.Park) is var after && after != before) Assert.Fail($"{route}: {Difference(before, after)}");
            // Now it may go well, for the next ones to find something new.
            player.Link.Request<CSPing>(route, message, null);
            test.Run(0.1);
        }
        Assert.True(changes > 40, $"{changes}");
    }

    private static string Difference(string before, string after)
    {
        // Zip ends with the shorter text, so if one text begins with the other, this is the
        // shorter length.
        var at = before.Zip(after).TakeWhile(pair => pair.First == pair.Second).Count();
        return $"{before[Math.Max(at - 200, 0)..Math.Min(at + 40, before.Length)]} → {after[Math.Max(at - 20, 0)..Math.Min(at + 40, after.Length)]}";
    }

    /// <summary>All that the server's objects hold, in words.</summary>
    private string Describe(ParkServer park)
    {
        var text = new StringBuilder();
        var seen = new Dictionary<object, int>(ReferenceEqualityComparer.Instance);
        foreach (var root in new[] { "features", "players" }) Add(typeof(ParkServer).GetField(root, BindingFlags.Instance | BindingFlags.NonPublic)!.GetValue(park));
        return text.ToString();

        void Add(object? thing)
        {
            if (thing is null or string or ByteString || thing.GetType() is { IsPrimitive: true } or { IsEnum: true })
            {
                text.Append(thing ?? "none");
                return;
            }
            var type = thing.GetType();
            if (!type.IsValueType)
            {
                // A number instead of the contents ends cycles, and also shows when two places
                // hold the same object. Value types are left out, as reflection boxes them anew.
                if (seen.TryGetValue(thing, out var number))
                {
                    text.Append('#').Append(number);
                    return;
                }
                seen.Add(thing, seen.Count);
            }
            // The walk stops here without a word, so it stays within the park's own types,
            // messages and plain collections.
            if (thing is ParkServer or Connection or AccountStore or Delegate or Random || (type.Assembly != typeof(ParkServer).Assembly && type.Assembly != typeof(CSPing).Assembly
                && type.Namespace is not ("System" or "System.Collections.Generic" or "Google.Protobuf.Collections"))) return;
            text.Append(type.Name).Append('{');
            if (thing is Array all)
            {
                foreach (var one in all) Add(one);
            }
            else
            {
                if (!fields.TryGetValue(type, out var own)) fields.Add(type, own = [.. FieldsOf(type)]);
                foreach (var field in own)
                {
                    text.Append(field.Name).Append('=');
                    Add(field.GetValue(thing));
                    text.Append(' ');
                }
            }
            text.Append('}');
        }
    }

    private static IEnumerable<FieldInfo> FieldsOf(System.Type? type) => type is null ? [] : type.GetFields(Own).Concat(FieldsOf(type.BaseType));
}
