namespace Client;

/// <summary>The rows of teams and players: the own one stands out.</summary>
internal static class ContestColors
{
    private static readonly Color Own = new(0.56078434f, 0.5254902f, 1);
    private static readonly Color Usual = new(0.90588236f, 0.90588236f, 0.90588236f);

    public static Color Of(bool isOwn) => isOwn ? Own : Usual;
}
