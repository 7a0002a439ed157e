/*
 * Walks through a model file from start to end without loading the weights, and compares the sizes
 * it states with the bytes it has. The four checks share one reader, and each starts where the
 * previous one stopped, so their order must match the file's layout. The first failure ends the
 * walk.
 */
using System.Text;

namespace Speech;

/// <summary>Checks whether the file of a speech recognition model is complete. An incomplete file could crash the whole program.</summary>
internal static class ModelFile
{
    private const int Magic = 0x67676d6c;

    /// <summary>The minimum number of words in a model that understands Chinese.</summary>
    private const int MultilingualWords = 51865;

    private const int MaxWords = 60000;
    private const int MaxNameLength = 1000;
    private const int MaxBands = 256;
    private const int MaxDimensions = 4;

    /// <summary>The number formats that a model can use: how many numbers are stored in a block, and the block's size in bytes.</summary>
    private static readonly Dictionary<int, (int Count, int Bytes)> NumberFormats = new()
    {
        [0] = (1, 4),
        [1] = (1, 2),
        [2] = (32, 18),
        [3] = (32, 20),
        [6] = (32, 22),
        [7] = (32, 24),
        [8] = (32, 34),
    };

    public static bool IsComplete(string path)
    {
        try
        {
            using var reader = new BinaryReader(File.OpenRead(path), Encoding.UTF8);
            return HasValidHeader(reader) && HasValidFrequencyBands(reader) && HasValidVocabulary(reader) && HasAllWeights(reader);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Reading a number past the end throws EndOfStreamException, which is an IOException,
            // so a file cut off there counts as incomplete.
            return false;
        }
    }

    private static bool HasValidHeader(BinaryReader reader)
    {
        var head = new int[12];
        for (var i = 0; i < head.Length; i++) head[i] = reader.ReadInt32();
        // The second number is the word count. Too few words rule out a model even if its file is
        // complete.
        return head[0] == Magic && head[1] is >= MultilingualWords and <= MaxWords && Array.TrueForAll(head, value => value >= 0);
    }

    private static bool HasValidFrequencyBands(BinaryReader reader)
    {
        var (bands, width) = (reader.ReadInt32(), reader.ReadInt32());
        return bands is > 0 and <= MaxBands && width is > 0 and <= MaxNameLength && TrySkip(reader, (long)bands * width * sizeof(float));
    }

    private static bool HasValidVocabulary(BinaryReader reader)
    {
        var count = reader.ReadInt32();
        if (count is <= 0 or > MaxWords) return false;
        for (var i = 0; i < count; i++)
        {
            var length = reader.ReadInt32();
            if (length is < 0 or > MaxNameLength || !TrySkip(reader, length)) return false;
        }
        return true;
    }

    /// <summary>Returns whether the file contains complete tables of weights, and nothing after them.</summary>
    private static bool HasAllWeights(BinaryReader reader)
    {
        var file = reader.BaseStream;
        var tables = 0;
        for (; file.Position < file.Length; tables++)
        {
            var (dimensions, name, kind) = (reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32());
            if (dimensions is <= 0 or > MaxDimensions || name is <= 0 or > MaxNameLength || !NumberFormats.TryGetValue(kind, out var form))
                return false;
            var size = 1L;
            for (var i = 0; i < dimensions; i++)
            {
                var length = reader.ReadInt32();
                // Checked before each multiplication, so that damaged lengths can't multiply
                // unchecked.
                if (length <= 0 || size > file.Length) return false;
                size *= length;
            }
            // Skips the name and the weights together. For example, 64 × 10 numbers in format 2
            // fill 640 / 32 = 20 blocks of 18 bytes, so 360 bytes follow the name. A partly filled
            // block is refused.
            if (size % form.Count != 0 || !TrySkip(reader, name + size / form.Count * form.Bytes)) return false;
        }
        // A file that ends right after the vocabulary has no weights, and is incomplete.
        return tables > 0;
    }

    private static bool TrySkip(BinaryReader reader, long byteCount)
    {
        var file = reader.BaseStream;
        // Seeking beyond the end of a file opened for reading doesn't fail, so the remaining
        // length must be compared first.
        if (file.Length - file.Position < byteCount) return false;
        file.Seek(byteCount, SeekOrigin.Current);
        return true;
    }
}
