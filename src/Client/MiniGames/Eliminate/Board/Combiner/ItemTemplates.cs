/*
 * Turns the text of a shape into a fixed grid of 25 cells, stored row by row, with Parse throwing
 * a FormatException wherever TryParse returns false.
 */
using System.Diagnostics.CodeAnalysis;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>A shape from a content file, such as "xx./.xx". Slashes separate the rows, and each "x" is a matching piece.</summary>
public sealed record ItemTemplates(ItemTemplate[] items) : IParsable<ItemTemplates>
{
    public static ItemTemplates Parse(string s, IFormatProvider? provider) =>
        TryParse(s, provider, out var shape) ? shape : throw new FormatException($"\"{s}\" is no shape.");

    public static bool TryParse([NotNullWhen(true)] string? s, IFormatProvider? provider, [NotNullWhen(true)] out ItemTemplates? result)
    {
        result = null;
        var rows = (s ?? "").Split('/');
        const int Side = ItemCombineBehaviour.maxCols;
        // Null is treated as empty text and rejected. At least one "x" is required because
        // Matrix.CropToShape takes the minimum over the shape's cells.
        if (rows.Length > Side
            || !rows.Any(row => row.Contains('x'))
            || rows.Any(row => row.Length > Side || row.Any(cell => cell is not ('x' or '.'))))
            return false;
        // Short or missing rows are padded with empty cells, so "xx./.xx" sets cells 0, 1, 6 and
        // 7.
        result = new ItemTemplates(
            [.. Enumerable.Range(0, Side * Side).Select(i =>
                new ItemTemplate(i % Side, i / Side, rows.ElementAtOrDefault(i / Side)?.ElementAtOrDefault(i % Side) == 'x'))]);
        return true;
    }
}
