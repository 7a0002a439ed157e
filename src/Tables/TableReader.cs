/*
 * Turns JSON text into row objects in a single forward pass, and collects errors with their line
 * and column name. ReadRows accepts either a bare list or an object with the list under "v";
 * ReadList creates the rows, ReadRow fills their fields by name, and ReadValue converts each
 * value, calling itself through ReadArray and ReadMap for nested ones. The methods share one
 * Utf8JsonReader, passed by ref because it is a struct and a copy would advance separately. Each
 * method must leave it on the last token of what it read, or the next Read starts in the wrong
 * place.
 */
using System.Text;
using System.Text.Json;

namespace Tables;

/// <summary>Reads the rows of a table from JSON text. It continues after most errors, so that all of them are found at once.</summary>
/// <param name="strict">Whether a missing file and unknown columns count as errors, too.</param>
public sealed class TableReader(string tableName, bool strict = false)
{
    /// <summary>
    /// Kept as UTF-8 bytes because the parser gives token positions as byte offsets, which differ
    /// from string indexes once the text has non-ASCII characters.
    /// </summary>
    private byte[] json = [];
    /// <summary>
    /// The line breaks before this offset are already included in line.
    /// </summary>
    private int lineOffset;
    private int line = 1;
    /// <summary>
    /// The property read last, which AddError puts into the error. It is null where an error
    /// concerns a whole row or the file.
    /// </summary>
    private string? key;

    public List<TableError> Errors { get; } = [];

    /// <summary>Reads a list of objects, which don't need an ID. Returns null if the text contains an error.</summary>
    public List<T>? ReadRows<T>(string? text)
        where T : class, new() => ReadRows<T>(text, []);

    internal Table<T>? ReadTable<T>(string? text)
        where T : class, new()
    {
        // ReadList adds one entry here for each row it adds, so that the same index works for both
        // lists.
        List<int> lines = [];
        return ReadRows<T>(text, lines) is { } rows ? new Table<T>(rows, lines) : null;
    }

    private List<T>? ReadRows<T>(string? text, List<int> lines)
        where T : class, new()
    {
        if (text is null)
        {
            if (strict)
                Errors.Add(new TableError(tableName, 0, null, "the file is missing"));
            return null;
        }

        // The parser rejects a byte order mark, so it is removed first.
        json = Encoding.UTF8.GetBytes(text.TrimStart('\uFEFF'));
        (lineOffset, line, key) = (0, 1, null);
        // Errors keeps growing if the reader is used again, so success is judged only by the
        // errors added during this call.
        int earlierErrors = Errors.Count;
        List<T> rows = [];
        Utf8JsonReader reader = new(json);
        try
        {
            reader.Read();
            if (reader.TokenType == JsonTokenType.StartObject)
                ReadWrapper(ref reader, rows, lines);
            else
                ReadList(ref reader, rows, lines);
            // Reading past the end makes the parser throw if anything but white space follows the
            // rows.
            reader.Read();
        }
        catch (JsonException e)
        {
            // Remove the parser's line number, which counts from 0. Table errors have their own, which counts from 1.
            string reason = e.Message.Split(" LineNumber:")[0];
            Errors.Add(new TableError(tableName, (int)(e.LineNumber ?? 0) + 1, key, $"not valid JSON: {reason}"));
        }
        catch (InvalidOperationException e)
        {
            // The text contains an escape sequence for half a character, such as "\ud83d". JSON allows this, but .NET doesn't.
            AddError(ref reader, e.Message);
        }

        // A single error discards all rows, even those that were read correctly.
        return Errors.Count == earlierErrors ? rows : null;
    }

    private void ReadWrapper<T>(ref Utf8JsonReader reader, List<T> rows, List<int> lines)
        where T : class, new()
    {
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            key = reader.GetString();
            bool isList = key == "v";
            if (!isList && strict)
                AddError(ref reader, "stands beside the rows");
            reader.Read();
            if (isList)
                ReadList(ref reader, rows, lines);
            else
                reader.Skip();
        }
    }

    private void ReadList<T>(ref Utf8JsonReader reader, List<T> rows, List<int> lines)
        where T : class, new()
    {
        if (reader.TokenType != JsonTokenType.StartArray)
        {
            AddError(ref reader, "is not a list of rows");
            // Skip jumps to the end of an object or list and does nothing on a simple value, so
            // the caller can go on reading after either.
            reader.Skip();
            return;
        }

        RowColumns columns = RowColumns.FromType(typeof(T));
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
        {
            // Otherwise an error about this row would name the last column of the row before.
            key = null;
            lines.Add(GetLineNumber(ref reader));
            T row = new();
            rows.Add(row);
            if (reader.TokenType == JsonTokenType.StartObject)
            {
                ReadRow(ref reader, row, columns);
            }
            else
            {
                AddError(ref reader, "a row must be an object");
                reader.Skip();
            }
        }
    }

    private void ReadRow(ref Utf8JsonReader reader, object row, RowColumns columns)
    {
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            key = reader.GetString()!;
            if (columns.FindColumn(key) is not { } column)
            {
                if (strict)
                    AddError(ref reader, "no such column");
                // Moves to the value and passes over it whole, so that names inside a nested
                // object aren't taken for columns of this row.
                reader.Read();
                reader.Skip();
                continue;
            }

            reader.Read();
            if (ReadValue(ref reader, column.FieldType) is { } value)
                column.SetValue(row, value);
        }
    }

    /// <summary>
    /// Reads the value of a column. Returns null if the value is null or has the wrong type. The column then keeps its default value.
    /// </summary>
    private object? ReadValue(ref Utf8JsonReader reader, Type type)
    {
        // Null is allowed for every type and isn't an error.
        if (reader.TokenType == JsonTokenType.Null)
            return null;
        if (type.IsArray && reader.TokenType == JsonTokenType.StartArray)
            return ReadArray(ref reader, type.GetElementType()!);
        if (type == typeof(Dictionary<int, int>) && reader.TokenType == JsonTokenType.StartObject)
            return ReadMap(ref reader);

        bool isNumber = reader.TokenType == JsonTokenType.Number;
        // Fails for 1.5 and for 3000000000, which is beyond the range of int. Both then reach the
        // error below.
        if (isNumber && type == typeof(int) && reader.TryGetInt32(out int number))
            return number;
        if (isNumber && type == typeof(float) && reader.TryGetSingle(out float real))
            return real;
        if (isNumber && type == typeof(long) && reader.TryGetInt64(out long big))
            return big;
        if (type == typeof(string) && reader.TokenType == JsonTokenType.String)
            return reader.GetString();
        if (type == typeof(bool) && reader.TokenType is JsonTokenType.True or JsonTokenType.False)
            return reader.GetBoolean();

        AddError(ref reader, $"must be {GetTypeDescription(type)}");
        reader.Skip();
        return null;
    }

    private Array ReadArray(ref Utf8JsonReader reader, Type elementType)
    {
        List<object?> values = [];
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
            values.Add(ReadValue(ref reader, elementType));
        // Values that were null or wrong keep their place. In an int array they become 0, so [4,
        // null, 7] turns into 4, 0, 7.
        Array array = Array.CreateInstance(elementType, values.Count);
        for (int i = 0; i < values.Count; i++)
            array.SetValue(values[i], i);
        return array;
    }

    private Dictionary<int, int> ReadMap(ref Utf8JsonReader reader)
    {
        Dictionary<int, int> map = [];
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            bool isNumber = int.TryParse(reader.GetString(), out int number);
            if (!isNumber)
                AddError(ref reader, "must have whole numbers as keys");
            reader.Read();
            // ReadValue stands first because it must consume the value even if the key is bad.
            // Without isNumber, such a value would be stored under 0. If a key occurs twice, the
            // last value wins.
            if (ReadValue(ref reader, typeof(int)) is int value && isNumber)
                map[number] = value;
        }

        return map;
    }

    private void AddError(ref Utf8JsonReader reader, string message) =>
        Errors.Add(new TableError(tableName, GetLineNumber(ref reader), key, message));

    private int GetLineNumber(ref Utf8JsonReader reader)
    {
        int offset = (int)reader.TokenStartIndex;
        line += json.AsSpan(lineOffset, offset - lineOffset).Count((byte)'\n');
        lineOffset = offset;
        return line;
    }

    /// <summary>
    /// The result completes the sentence "must be ..." in ReadValue's error.
    /// </summary>
    private static string GetTypeDescription(Type type) =>
        type == typeof(int) || type == typeof(long) ? "a whole number"
        : type == typeof(float) ? "a number"
        : type == typeof(bool) ? "true or false"
        : type == typeof(string) ? "a text"
        : type.IsArray ? "a list"
        : "a map";
}
