using System.Text.Json;

namespace Client;

/// <summary>JSON by the exact names of public fields, as the game's own files are written.</summary>
public static class JsonFields
{
    public static JsonSerializerOptions Options { get; } = new() { IncludeFields = true };
}
