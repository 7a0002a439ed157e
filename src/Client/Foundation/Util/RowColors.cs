namespace Client;

/// <summary>Highlights a row in a list of players or teams, such as the player's own row or the selected one.</summary>
internal static class RowColors
{
    private static readonly Color Highlighted = new(0.56078434f, 0.5254902f, 1);
    private static readonly Color Normal = new(0.90588236f, 0.90588236f, 0.90588236f);

    public static void SetHighlight(Image row, bool isHighlighted)
    {
        row.Color = isHighlighted ? Highlighted : Normal;
        // Use white text on highlighted rows, because dark text would be hard to read.
        foreach (var text in row.Object.GetAllBelow<Text>(inactiveToo: true)) text.Ink = isHighlighted ? Color.White : null;
    }
}
