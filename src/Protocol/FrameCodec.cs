using System.Buffers;
using System.Buffers.Binary;
using Google.Protobuf;

namespace DefProto;

/// <summary>Frames on the line: four bytes with the frame's length, lowest first, then the frame.</summary>
public static class FrameCodec
{
    private const int LengthSize = 4;

    /// <summary>Takes one whole frame off the front of what has arrived.</summary>
    /// <returns>False when more bytes are needed first.</returns>
    /// <exception cref="InvalidProtocolBufferException">The bytes are no frame, or one longer than allowed.</exception>
    public static bool TryRead(ref ReadOnlySequence<byte> arrived, int longest, out Frame frame)
    {
        frame = null!;
        if (arrived.Length < LengthSize) return false;
        Span<byte> head = stackalloc byte[LengthSize];
        arrived.Slice(0, LengthSize).CopyTo(head);
        var length = BinaryPrimitives.ReadUInt32LittleEndian(head);
        if (length > longest) throw new FrameTooLongException(length);
        if (arrived.Length < LengthSize + length) return false;
        frame = Frame.Parser.ParseFrom(arrived.Slice(LengthSize, length));
        arrived = arrived.Slice(LengthSize + length);
        return true;
    }

    public static void Write(IBufferWriter<byte> line, Frame frame)
    {
        BinaryPrimitives.WriteInt32LittleEndian(line.GetSpan(LengthSize), frame.CalculateSize());
        line.Advance(LengthSize);
        frame.WriteTo(line);
    }

    /// <summary>A frame's bytes as they go over the line, to be written once and sent to many.</summary>
    public static byte[] ToBytes(Frame frame)
    {
        var line = new ArrayBufferWriter<byte>(frame.CalculateSize() + LengthSize);
        Write(line, frame);
        return line.WrittenSpan.ToArray();
    }
}
