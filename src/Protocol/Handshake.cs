using System.Buffers;
using System.Buffers.Binary;
using System.IO.Pipelines;

namespace DefProto;

/// <summary>
/// The first data that a client sends over a new network connection, to start or continue a <see cref="ResumableTransport"/>. The server
/// answers with the number of bytes it has received, or with <see cref="Unknown"/>.
/// </summary>
/// <param name="Key">A key that only this client knows. It tells the server which connection to continue.</param>
/// <param name="Received">The number of bytes that the client has received, or <see cref="Unknown"/> for a new connection.</param>
/// <param name="Attempt">The number of the attempt to connect. The server ignores older attempts that arrive late.</param>
public readonly record struct Handshake(Guid Key, long Received, int Attempt = 0)
{
    public const long Unknown = -1;

    /// <summary>
    /// <see cref="Received"/> and <see cref="Attempt"/> share one 64-bit number. This is the number of bits for Received.
    /// </summary>
    private const int ReceivedBits = 44;

    /// <summary>Marks the start of a handshake. Other connections begin with the length of a message, which is always lower.</summary>
    private const uint Mark = 0xFEED_1155;
    private const int KeySize = 16;
    private const int Size = sizeof(uint) + KeySize + sizeof(long);

    public byte[] ToBytes()
    {
        var bytes = new byte[Size];
        BinaryPrimitives.WriteUInt32LittleEndian(bytes, Mark);
        Key.TryWriteBytes(bytes.AsSpan(sizeof(uint)));
        BinaryPrimitives.WriteInt64LittleEndian(bytes.AsSpan(sizeof(uint) + KeySize), Received | ((long)Attempt << ReceivedBits));
        return bytes;
    }

    /// <summary>Reads a handshake. Returns null if the data begins with something else. Such data stays in the input.</summary>
    public static async Task<Handshake?> Read(PipeReader input, CancellationToken cancel)
    {
        if (await ReadBytes(input, sizeof(uint), Mark, cancel).ConfigureAwait(false) is null) return null;
        if (await ReadBytes(input, KeySize + sizeof(long), null, cancel).ConfigureAwait(false) is not { } rest) return null;
        var numbers = BinaryPrimitives.ReadInt64LittleEndian(rest.AsSpan(KeySize));
        var key = new Guid(rest.AsSpan(0, KeySize));
        return numbers < 0
            ? new Handshake(key, Unknown)
            : new Handshake(key, numbers & ((1L << ReceivedBits) - 1), (int)(numbers >> ReceivedBits));
    }

    /// <summary>Reads the server's answer to a handshake.</summary>
    /// <exception cref="EndOfStreamException">Thrown if the network connection breaks before the answer arrives.</exception>
    public static async Task<long> ReadAnswer(PipeReader input, CancellationToken cancel) =>
        BinaryPrimitives.ReadInt64LittleEndian(
            await ReadBytes(input, sizeof(long), null, cancel).ConfigureAwait(false) ?? throw new EndOfStreamException());

    public static byte[] CreateAnswer(long receivedByteCount)
    {
        var bytes = new byte[sizeof(long)];
        BinaryPrimitives.WriteInt64LittleEndian(bytes, receivedByteCount);
        return bytes;
    }

    private static async Task<byte[]?> ReadBytes(PipeReader input, int count, uint? expectedMark, CancellationToken cancel)
    {
        var read = await input.ReadAtLeastAsync(count, cancel).ConfigureAwait(false);
        var bytes = read.Buffer.Slice(0, Math.Min(count, read.Buffer.Length)).ToArray();
        var isComplete = bytes.Length == count && (expectedMark is not { } mark || BinaryPrimitives.ReadUInt32LittleEndian(bytes) == mark);
        input.AdvanceTo(isComplete ? read.Buffer.GetPosition(count) : read.Buffer.Start);
        return isComplete ? bytes : null;
    }
}
