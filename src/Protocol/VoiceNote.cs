using System.Buffers.Binary;

namespace DefProto;

/// <summary>A recorded voice: its Opus packets of a fiftieth of a second one after the other, each after its length in two bytes.</summary>
public static class VoiceNote
{
    public const int PacketMilliseconds = 20;

    private const int LengthSize = sizeof(ushort);

    public static void Add(Stream note, ReadOnlySpan<byte> packet)
    {
        Span<byte> length = stackalloc byte[LengthSize];
        BinaryPrimitives.WriteUInt16LittleEndian(length, (ushort)packet.Length);
        note.Write(length);
        note.Write(packet);
    }

    /// <summary>Takes the next packet off the front; false at the end, or where the note is damaged.</summary>
    public static bool TryTake(ref ReadOnlySpan<byte> note, out ReadOnlySpan<byte> packet)
    {
        packet = default;
        if (note.Length < LengthSize
            || BinaryPrimitives.ReadUInt16LittleEndian(note) is var length && (length == 0 || note.Length < LengthSize + length))
            return false;
        packet = note.Slice(LengthSize, length);
        note = note[(LengthSize + length)..];
        return true;
    }

    /// <summary>How long a voice is; none when the bytes are no note.</summary>
    public static long? Milliseconds(ReadOnlySpan<byte> note)
    {
        var count = 0;
        while (TryTake(ref note, out _)) count++;
        return count > 0 && note.IsEmpty ? count * PacketMilliseconds : null;
    }
}
