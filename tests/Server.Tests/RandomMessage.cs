/*
 * Fills messages of a given protobuf type with random content through reflection. Create walks
 * over the fields and asks CreateValue for each value; for a nested message, CreateValue calls
 * Create again one level deeper. All choices come from the Random passed in, so the same seed and
 * type give the same message.
 */
using System.Collections;
using Google.Protobuf;
using Google.Protobuf.Reflection;

namespace Server.Tests;

/// <summary>Creates messages that a malicious client might send. They are well formed, but have missing parts and odd values.</summary>
internal static class RandomMessage
{
    /// <summary>
    /// Ends the recursion for message types that contain themselves: messages are nested down to
    /// depth 3, and message fields at that depth are left out.
    /// </summary>
    private const int MaxDepth = 3;

    private static readonly long[] Numbers = [0, 1, -1, 2, 1001, 2001, 300001, int.MaxValue, int.MinValue];
    private static readonly float[] Fractions = [0, -1, 0.5f, 1e30f, float.NaN, float.PositiveInfinity];
    private static readonly string[] Texts = [
        "", "park", "阿星", "'; DROP TABLE accounts; --", "<color=red>", "../..", "\0\n", new('长', 5000)
    ];

    public static IMessage Create(MessageDescriptor type, Random random, int depth = 0)
    {
        var message = type.Parser.ParseFrom(ByteString.Empty);
        foreach (var field in type.Fields.InDeclarationOrder())
        {
            // About a quarter of the fields stay unset at any depth.
            if (random.Next(4) == 0 || (field.FieldType == FieldType.Message && depth == MaxDepth)) continue;
            if (field.IsMap)
            {
                // A map's entry type has the key as field 1 and the value as field 2. Each map
                // gets at most one entry.
                var entry = field.MessageType.Fields;
                ((IDictionary)field.Accessor.GetValue(message))[CreateValue(entry[1], random, depth)] = CreateValue(
                    entry[2], random, depth);
            }
            else if (field.IsRepeated)
            {
                // Adds zero, one or two elements.
                for (var count = random.Next(3); count > 0; count--)
                    ((IList)field.Accessor.GetValue(message)).Add(CreateValue(field, random, depth));
            }
            else
            {
                field.Accessor.SetValue(message, CreateValue(field, random, depth));
            }
        }
        return message;
    }

    private static object CreateValue(FieldDescriptor field, Random random, int depth)
    {
        // Drawn for every kind of field, even where it isn't used. Enums take it too, whether or
        // not they define such a value.
        var number = Numbers[random.Next(Numbers.Length)];
        return field.FieldType switch
        {
            FieldType.Message => Create(field.MessageType, random, depth + 1),
            FieldType.Enum => Enum.ToObject(field.EnumType.ClrType, (int)number),
            FieldType.String => Texts[random.Next(Texts.Length)],
            FieldType.Bytes => ByteString.CopyFromUtf8(Texts[random.Next(Texts.Length)]),
            FieldType.Bool => random.Next(2) == 0,
            FieldType.Float => Fractions[random.Next(Fractions.Length)],
            FieldType.Double => (double)Fractions[random.Next(Fractions.Length)],
            FieldType.Int32 => (int)number,
            FieldType.UInt32 => (uint)number,
            FieldType.Int64 => number,
            FieldType.UInt64 => (ulong)number,
            _ => throw new NotSupportedException($"{field.FieldType}"),
        };
    }
}
