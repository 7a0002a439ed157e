using System.Security;

namespace Engine;

/// <summary>
/// Many small pictures in one list: a line names an asset path and, after a tab, what is on it: an emoji or a few
/// letters, with "#RRGGBB" behind it, "ring #RRGGBB" around it, or alone "fill #RRGGBB".
/// </summary>
internal static class IconSheet
{
    public const string FileName = "icons.txt";

    /// <summary>The pictures' own texts by their paths.</summary>
    public static IEnumerable<(string Path, string Text)> Read(string file)
    {
        foreach (var line in File.ReadLines(file))
        {
            var tab = line.IndexOf('\t');
            if (tab < 0 || line.StartsWith('#')) continue;
            yield return (line[..tab], Describe(line[(tab + 1)..].Trim()));
        }
    }

    private static string Describe(string drawing)
    {
        var words = drawing.Split(' ', StringSplitOptions.RemoveEmptyEntries).ToList();
        string fill = "", ring = "";
        if (words is ["ring", ..]) ring = Take(words, 1);
        else if (words is ["badge", ..]) fill = "#FF7A8C";
        if (words is ["ring" or "badge" or "fill", ..]) words.RemoveAt(0);
        if (words.Count > 0 && words[^1] is ['#', ..] and { Length: 7 or 9 } color)
        {
            fill = color;
            words.RemoveAt(words.Count - 1);
        }
        return $"<icon value=\"{SecurityElement.Escape(string.Join(' ', words))}\"{Attribute("fill", fill)}{Attribute("ring", ring)}/>";
    }

    private static string Take(List<string> words, int index)
    {
        if (index >= words.Count) return "";
        var word = words[index];
        words.RemoveAt(index);
        return word;
    }

    private static string Attribute(string name, string value) => value.Length == 0 ? "" : $" {name}=\"{value}\"";
}
