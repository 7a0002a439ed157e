using System.Text.Json;

namespace Client;

/// <summary>JSON options for the game's own files, which use the exact names of public fields.</summary>
public static class JsonFields
{
    public static JsonSerializerOptions Options { get; } = new() { IncludeFields = true };
}
