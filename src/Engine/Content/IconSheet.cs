using System.Security;

namespace Engine;

/// <summary>Reads icons.txt, a list of small pictures that are drawn from text.</summary>
/// <remarks>Each line has an asset path, a tab, and an emoji or a few letters. A colour at the end fills the background. "ring #FFFFFF" at
/// the beginning draws a circle around the picture.</remarks>
internal static class IconSheet
{
    public const string FileName = "icons.txt";

    /// <summary>Returns the asset path of each picture, with the XML that describes it.</summary>
    public static IEnumerable<(string Path, string Text)> Read(string file)
    {
        foreach (var line in File.ReadLines(file))
        {
            var tab = line.IndexOf('\t');
            if (tab < 0 || line.StartsWith('#')) continue;
            yield return (line[..tab], ToXml(line[(tab + 1)..].Trim()));
        }
    }

    private static string ToXml(string iconText)
    {
        var words = iconText.Split(' ', StringSplitOptions.RemoveEmptyEntries).ToList();
        string fill = "", ring = "";
        if (words is ["ring", ..]) ring = TakeWord(words, 1);
        else if (words is ["badge", ..]) fill = "#FF7A8C";
        if (words is ["ring" or "badge" or "fill", ..]) words.RemoveAt(0);
        if (words.Count > 0 && words[^1] is ['#', ..] and { Length: 7 or 9 } color)
        {
            fill = color;
            words.RemoveAt(words.Count - 1);
        }
        return $"<icon value=\"{SecurityElement.Escape(string.Join(' ', words))}\"{FormatAttribute("fill", fill)}{FormatAttribute("ring", ring)}/>";
    }

    private static string TakeWord(List<string> words, int index)
    {
        if (index >= words.Count) return "";
        var word = words[index];
        words.RemoveAt(index);
        return word;
    }

    private static string FormatAttribute(string name, string value) => value.Length == 0 ? "" : $" {name}=\"{value}\"";
}
