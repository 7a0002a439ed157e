namespace Client;

/// <summary>How the rows of a group of grades look.</summary>
public sealed class DanStyle : Component
{
    public int DanType;
    public Color BG1Color;
    public Color BG2Color;
    public Color TextColor;
}
