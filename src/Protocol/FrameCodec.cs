using System.Buffers;
using System.Buffers.Binary;
using Google.Protobuf;

namespace DefProto;

/// <summary>
/// Reads and writes the messages between client and server. Each message begins with its length, as a little-endian 32-bit number.
/// </summary>
public static class FrameCodec
{
    private const int LengthSize = 4;

    /// <summary>
    /// Reads the first message from the received data, and removes it from there. Returns false if the message isn't complete yet.
    /// </summary>
    /// <exception cref="InvalidProtocolBufferException">Thrown if the data isn't a valid message.</exception>
    /// <exception cref="FrameTooLongException">Thrown if the message is longer than allowed.</exception>
    public static bool TryRead(ref ReadOnlySequence<byte> data, int maxLength, out Frame frame)
    {
        frame = null!;
        if (data.Length < LengthSize) return false;
        Span<byte> head = stackalloc byte[LengthSize];
        data.Slice(0, LengthSize).CopyTo(head);
        var length = BinaryPrimitives.ReadUInt32LittleEndian(head);
        if (length > maxLength) throw new FrameTooLongException(length);
        if (data.Length < LengthSize + length) return false;
        frame = Frame.Parser.ParseFrom(data.Slice(LengthSize, length));
        data = data.Slice(LengthSize + length);
        return true;
    }

    public static void Write(IBufferWriter<byte> output, Frame frame)
    {
        BinaryPrimitives.WriteInt32LittleEndian(output.GetSpan(LengthSize), frame.CalculateSize());
        output.Advance(LengthSize);
        frame.WriteTo(output);
    }

    /// <summary>Returns a message in the form in which it is sent, so that many clients can receive the same bytes.</summary>
    public static byte[] ToBytes(Frame frame)
    {
        var output = new ArrayBufferWriter<byte>(frame.CalculateSize() + LengthSize);
        Write(output, frame);
        return output.WrittenSpan.ToArray();
    }
}
