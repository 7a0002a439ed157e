/*
 * Copies text into a builder character by character and leaves out the tags that it recognises.
 * Each colour change goes into the caller's list with its index in the plain text, so the entries
 * are in ascending order, as TextLayout needs them. A stack of open colours lets tags be nested.
 */
using System.Text;

namespace Engine;

/// <summary>
/// Reads text with tags. "&lt;color=#RRGGBB&gt;…&lt;/color&gt;" changes the colour, which can also be a name such as "red".
/// "&lt;sprite=1&gt;" inserts an emoji from a list. Anything else in angle brackets is normal text.
/// </summary>
internal static class RichText
{
    private const string Open = "<color=";
    private const string Close = "</color>";
    private const string Sprite = "<sprite=";

    public static string ParseTags(string text, string sprites, List<(int Start, Color? Color)> colors)
    {
        // Cleared before the early return, so that a reused list keeps no old colours.
        colors.Clear();
        if (!text.Contains('<')) return text;
        var plain = new StringBuilder(text.Length);
        var open = new Stack<Color>();
        for (var i = 0; i < text.Length; i++)
        {
            var rest = text.AsSpan(i);
            if (rest.StartsWith(Close) && open.Count > 0)
            {
                open.Pop();
                // Returns to the enclosing colour, or to null outside all tags. For "abc" with
                // only the b in red, the list holds red at 1 and null at 2.
                colors.Add((plain.Length, open.TryPeek(out var before) ? before : null));
                i += Close.Length - 1;
            }
            else if (rest.StartsWith(Open) && rest.IndexOf('>') is > 0 and var end && TryParseColor(rest[Open.Length..end], out var color))
            {
                open.Push(color);
                colors.Add((plain.Length, color));
                i += end;
            }
            else if (rest.StartsWith(Sprite)
                && rest.IndexOf('>') is > 0 and var last
                && int.TryParse(rest[Sprite.Length..last], out var number))
            {
                // Numbers count from 0, and one outside the list inserts nothing, although the tag
                // is still removed.
                plain.Append(sprites.Split(' ').ElementAtOrDefault(number));
                i += last;
            }
            else
            {
                plain.Append(text[i]);
            }
        }
        return plain.ToString();
    }

    private static bool TryParseColor(ReadOnlySpan<char> name, out Color color)
    {
        if (Color.TryParse(name.ToString(), null, out color)) return true;
        // Names are case-sensitive, and an unknown one leaves the opening tag in the text.
        Color? known = name switch
        {
            "red" => new Color(0.93f, 0.26f, 0.3f),
            "green" => new Color(0.2f, 0.7f, 0.35f),
            "yellow" => new Color(0.98f, 0.78f, 0.2f),
            "white" => Color.White,
            "black" => Color.Black,
            _ => null,
        };
        color = known ?? default;
        return known is not null;
    }
}
