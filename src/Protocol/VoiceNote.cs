using System.Buffers.Binary;

namespace DefProto;

/// <summary>A recorded voice message, as Opus packets of 20 milliseconds. Each packet begins with its length in two bytes.</summary>
public static class VoiceNote
{
    public const int PacketMilliseconds = 20;

    private const int LengthSize = sizeof(ushort);

    public static void AddPacket(Stream note, ReadOnlySpan<byte> packet)
    {
        Span<byte> length = stackalloc byte[LengthSize];
        BinaryPrimitives.WriteUInt16LittleEndian(length, (ushort)packet.Length);
        note.Write(length);
        note.Write(packet);
    }

    /// <summary>Removes the first packet from a voice message. Returns false if there is no complete packet left.</summary>
    public static bool TryTakePacket(ref ReadOnlySpan<byte> note, out ReadOnlySpan<byte> packet)
    {
        packet = default;
        if (note.Length < LengthSize
            || BinaryPrimitives.ReadUInt16LittleEndian(note) is var length && (length == 0 || note.Length < LengthSize + length))
            return false;
        packet = note.Slice(LengthSize, length);
        note = note[(LengthSize + length)..];
        return true;
    }

    /// <summary>Returns the length of a voice message in milliseconds, or null if it is empty or damaged.</summary>
    public static long? GetMilliseconds(ReadOnlySpan<byte> note)
    {
        var count = 0;
        while (TryTakePacket(ref note, out _)) count++;
        return count > 0 && note.IsEmpty ? count * PacketMilliseconds : null;
    }
}
