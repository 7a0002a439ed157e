namespace Client;

public static class StringExtension
{
    /// <summary>Nothing, or the word that servers write for it.</summary>
    public static bool IsEmptyString(this string? text) => string.IsNullOrEmpty(text) || text == "none";

    public static bool CustomStartsWith(this string a, string b) => a.StartsWith(b, StringComparison.Ordinal);

    public static bool CustomEndsWith(this string a, string b) => a.EndsWith(b, StringComparison.Ordinal);
}
