namespace Client;

public static class StringExtension
{
    /// <summary>Returns whether a text is empty. Servers may send "none" for an empty text.</summary>
    public static bool IsEmptyString(this string? text) => string.IsNullOrEmpty(text) || text == "none";

    public static bool CustomStartsWith(this string text, string prefix) => text.StartsWith(prefix, StringComparison.Ordinal);

    public static bool CustomEndsWith(this string text, string suffix) => text.EndsWith(suffix, StringComparison.Ordinal);
}
