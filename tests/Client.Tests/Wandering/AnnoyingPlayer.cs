/*
 * Learns from the traffic of two players which requests to repeat, and builds actions that send
 * them. The constructor listens to both connections: pushes on the own connection fill topics with
 * route groups, and requests and notifications of both players fill knownValues. PossibleHabits
 * offers only routes from those groups, so traffic must have flowed before it returns anything.
 * CreateRepeatedRequest turns one of these habits into an action, whose message CreateRequest and
 * ChooseFieldValue fill from the remembered values.
 */
using System.Collections;
using System.Reflection;
using DefProto;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Server;

namespace Client.Tests.Wandering;

/// <summary>Simulates a player who annoys another one by sending the same request again and again.</summary>
internal sealed class AnnoyingPlayer
{
    /// <summary>
    /// Maps each route to the type of its handler's last parameter, found by reflection. Two
    /// methods with the same route would make ToDictionary throw. Ordinal sorting gives
    /// PossibleHabits a fixed order, whatever order reflection returns.
    /// </summary>
    private static readonly SortedDictionary<string, MessageDescriptor> Requests = new(
        (from type in typeof(ParkServer).Assembly.GetTypes()
         from method in type.GetMethods()
         let route = method.GetCustomAttribute<RouteAttribute>()
         where route is not null
         select (route.Path, ((IMessage)Activator.CreateInstance(method.GetParameters()[^1].ParameterType)!).Descriptor))
            .ToDictionary(), StringComparer.Ordinal);

    private readonly ParkPlayer self;
    private readonly Random random;
    private readonly (long Own, long Other) uids;
    private readonly HashSet<string> topics = [];
    private readonly Dictionary<string, List<object>> knownValues = [];

    /// <summary>
    /// Both players need a Connection, which TestPark.Connect sets only if the delay is above zero.
    /// </summary>
    public AnnoyingPlayer(ParkPlayer self, ParkPlayer other, Random random)
    {
        (this.self, this.random, uids) = (self, random, (self.Uid, other.Uid));
        self.Connection!.MessageSent += frame =>
        {
            if (frame.Kind == Frame.Types.Kind.Push) topics.Add(GetRouteGroup(frame.Route));
            else RememberFieldValues(frame);
        };
        other.Connection!.MessageSent += RememberFieldValues;
    }

    /// <summary>Descriptions of the requests that the player can repeat, such as "denies house.game.exit".</summary>
    public IEnumerable<string> PossibleHabits => Requests.Where(request => topics.Contains(GetRouteGroup(request.Key))).SelectMany(
        request => (string[])(request.Value.Fields.InDeclarationOrder().Any(part => part.FieldType == FieldType.Bool)
            ? ["denies ", "affirms ", "varies "]
            : ["denies ", "varies "]), (request, way) => way + request.Key);

    /// <summary>Returns an action that sends this request each time it is called.</summary>
    /// <param name="answer">Either "denies" for no, "affirms" for yes, or "varies" for random values.</param>
    public Action CreateRepeatedRequest(string answer, string route)
    {
        bool? yes = answer == "varies" ? null : answer == "affirms";
        var message = CreateRequest(Requests[route], yes);
        return () =>
        {
            // Only "varies" builds a new message for each call. Other answers resend the one built
            // with the action, even if newer values have been seen since.
            if (yes is null) message = CreateRequest(Requests[route], yes);
            self.Connection!.SendAsClient(new Frame { Kind = Frame.Types.Kind.Notify, Route = route, Body = message.ToByteString() });
        };
    }

    /// <summary>
    /// Cuts off the last part, so "house.game.exit" becomes "house.game". A route without a dot
    /// throws.
    /// </summary>
    private static string GetRouteGroup(string route) => route[..route.LastIndexOf('.')];

    /// <summary>
    /// Fields of the same enum type share their values whatever their names are. Other fields share
    /// values only if both type and name match, but across all messages.
    /// </summary>
    private static string GetKnownValuesKey(FieldDescriptor field) =>
        field.FieldType == FieldType.Enum ? field.EnumType.FullName : $"{field.FieldType} {field.Name}";

    private void RememberFieldValues(Frame frame)
    {
        if (frame.Kind is Frame.Types.Kind.Request or Frame.Types.Kind.Notify && Requests.TryGetValue(frame.Route, out var request))
            RememberFieldValues(request.Parser.ParseFrom(frame.Body));
    }

    private void RememberFieldValues(IMessage message)
    {
        foreach (var field in message.Descriptor.Fields.InDeclarationOrder())
        {
            // Skips repeated fields, which include maps, and submessages that aren't set.
            if (field.IsRepeated || field.Accessor.GetValue(message) is not { } value) continue;
            if (value is IMessage inner) RememberFieldValues(inner);
            else if (knownValues.TryGetValue(GetKnownValuesKey(field), out var values)) values.Add(value);
            else knownValues[GetKnownValuesKey(field)] = [value];
        }
    }

    /// <param name="yesOrNo">The value of all yes-or-no fields, or null to choose every value at random.</param>
    private IMessage CreateRequest(MessageDescriptor type, bool? yesOrNo)
    {
        var message = type.Parser.ParseFrom(ByteString.Empty);
        foreach (var field in type.Fields.InDeclarationOrder())
        {
            // A field for which there is no value keeps its default. A repeated field gets exactly
            // one element.
            if (field.IsMap || ChooseFieldValue(field, yesOrNo) is not { } value) continue;
            if (field.IsRepeated) ((IList)field.Accessor.GetValue(message)).Add(value);
            else field.Accessor.SetValue(message, value);
        }
        return message;
    }

    /// <summary>Returns a value from an earlier message, or a random one.</summary>
    private object? ChooseFieldValue(FieldDescriptor field, bool? yesOrNo)
    {
        if (field.FieldType == FieldType.Message) return CreateRequest(field.MessageType, yesOrNo);
        var known = knownValues.GetValueOrDefault(GetKnownValuesKey(field)) ?? [];
        // A fixed answer takes the latest known value. Otherwise, any known value is used in three
        // of four cases, and a new one is made in the fourth.
        if (known.Count > 0 && (yesOrNo is not null || random.Next(4) > 0))
        {
            var value = yesOrNo is null ? known[random.Next(known.Count)] : known[^1];
            // Swaps the own ID for the other player's, so that a request copied from the player's
            // own traffic is aimed at the other one.
            return value.Equals(uids.Own) ? uids.Other : value;
        }
        return field.FieldType switch
        {
            FieldType.Enum => Enum.ToObject(field.EnumType.ClrType, field.EnumType.Values[random.Next(field.EnumType.Values.Count)].Number),
            FieldType.Bool => yesOrNo ?? random.Next(2) == 0,
            FieldType.String => "好",
            FieldType.Float => random.NextSingle() * 10,
            FieldType.Double => random.NextDouble() * 10,
            FieldType.Int32 => random.Next(12),
            FieldType.UInt32 => (uint)random.Next(12),
            FieldType.Int64 => uids.Other,
            FieldType.UInt64 => (ulong)random.Next(12),
            _ => null,
        };
    }
}
