using System.Buffers;
using System.Buffers.Binary;
using System.IO.Pipelines;

namespace DefProto;

/// <summary>
/// The first bytes of a client's connection that carries a <see cref="ResumableTransport"/>. The server answers with how much of the
/// line it has, or with <see cref="Unknown"/>.
/// </summary>
/// <param name="Line">Only its own client knows it.</param>
/// <param name="Received">How much of the line the client has; <see cref="Unknown"/> for a new one.</param>
/// <param name="Number">Each further connection of a line has a higher one: networks may deliver an earlier greeting later.</param>
public readonly record struct Handshake(Guid Line, long Received, int Number = 0)
{
    public const long Unknown = -1;

    /// <summary>Both numbers share one place, the second above so many bits.</summary>
    private const int ReceivedBits = 44;

    /// <summary>More than any frame's length, with which other connections begin.</summary>
    private const uint Mark = 0xFEED_1155;
    private const int KeySize = 16;
    private const int Size = sizeof(uint) + KeySize + sizeof(long);

    public byte[] ToBytes()
    {
        var bytes = new byte[Size];
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, Mark);
        Line.TryWriteBytes(bytes.AsSpan(sizeof(uint)));
        BinaryPrimitives.WriteInt64LittleEndian(bytes.AsSpan(sizeof(uint) + KeySize), Received | ((long)Number << ReceivedBits));
        return bytes;
    }

    /// <summary>Takes the greeting off the front of what arrives; none when it begins with something else, which stays.</summary>
    public static async Task<Handshake?> Read(PipeReader input, CancellationToken cancel)
    {
        if (await Take(input, sizeof(uint), Mark, cancel).ConfigureAwait(false) is null) return null;
        if (await Take(input, KeySize + sizeof(long), null, cancel).ConfigureAwait(false) is not { } rest) return null;
        var numbers = BinaryPrimitives.ReadInt64LittleEndian(rest.AsSpan(KeySize));
        var key = new Guid(rest.AsSpan(0, KeySize));
        return numbers < 0
            ? new Handshake(key, Unknown)
            : new Handshake(key, numbers & ((1L << ReceivedBits) - 1), (int)(numbers >> ReceivedBits));
    }

    /// <summary>The server's answer.</summary>
    /// <exception cref="EndOfStreamException">None came, which says nothing about the line.</exception>
    public static async Task<long> ReadAnswer(PipeReader input, CancellationToken cancel) =>
        BinaryPrimitives.ReadInt64LittleEndian(
            await Take(input, sizeof(long), null, cancel).ConfigureAwait(false) ?? throw new EndOfStreamException());

    public static byte[] Answer(long received)
    {
        var bytes = new byte[sizeof(long)];
        BinaryPrimitives.WriteInt64LittleEndian(bytes, received);
        return bytes;
    }

    private static async Task<byte[]?> Take(PipeReader input, int count, uint? expected, CancellationToken cancel)
    {
        var read = await input.ReadAtLeastAsync(count, cancel).ConfigureAwait(false);
        var bytes = read.Buffer.Slice(0, Math.Min(count, read.Buffer.Length)).ToArray();
        var isIt = bytes.Length == count && (expected is not { } mark || BinaryPrimitives.ReadUInt32LittleEndian(bytes) == mark);
        input.AdvanceTo(isIt ? read.Buffer.GetPosition(count) : read.Buffer.Start);
        return isIt ? bytes : null;
    }
}
