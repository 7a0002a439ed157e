/*
 * Holds string settings in a dictionary that the constructor loads once from a JSON file. Get
 * answers from memory, while Set rewrites the whole file when a value changes. Failed reads and
 * writes are logged instead of thrown, and a value that couldn't be written stays in memory until
 * a later change saves it too.
 */
using System.Text.Json;

namespace Engine;

/// <summary>Small settings that are saved in a file, so that they survive a restart of the program.</summary>
public sealed class Preferences
{
    private readonly string file;
    private readonly Log log;
    private readonly Dictionary<string, string> values;

    /// <param name="log">Receives a message if the file can't be read or written.</param>
    public Preferences(string file, Log log)
    {
        this.file = file;
        this.log = log;
        try
        {
            // A file that contains only the JSON word null deserializes to null, so it gives an
            // empty dictionary, just as a missing file does.
            values = (File.Exists(file) ? JsonSerializer.Deserialize<Dictionary<string, string>>(AtomicFile.ReadText(file)) : null) ?? [];
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or JsonException)
        {
            log.Info($"The settings in {file} can't be read: {failure.Message}");
            values = [];
        }
    }

    public string? Get(string key) => values.GetValueOrDefault(key);

    public int Get(string key, int defaultValue) => int.TryParse(Get(key), out var value) ? value : defaultValue;

    public void Set(string key, int value) => Set(key, value.ToString());

    public void Set(string key, string value)
    {
        if (values.GetValueOrDefault(key) == value) return;
        values[key] = value;
        try
        {
            AtomicFile.Write(file, JsonSerializer.Serialize(values));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            log.Info($"The settings in {file} can't be kept: {failure.Message}");
        }
    }
}
