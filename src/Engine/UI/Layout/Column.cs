namespace Engine;

/// <summary>Children below each other, the first at the top.</summary>
public sealed class Column : Line
{
    private protected override int Axis => 1;
}
