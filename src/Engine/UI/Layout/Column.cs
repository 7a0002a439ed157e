namespace Engine;

/// <summary>A layout that arranges children from top to bottom.</summary>
public sealed class Column : Line
{
    private protected override int Axis => 1;
}
