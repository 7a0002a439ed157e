namespace Engine;

/// <summary>Children side by side, the first at the left.</summary>
public sealed class Row : Line
{
    private protected override int Axis => 0;
}
