namespace Client;

/// <summary>The colours of a group of grades in ranked mode.</summary>
public sealed class DanStyle : Component
{
    public int DanType;
    public Color BG1Color;
    public Color BG2Color;
    public Color TextColor;
}
