namespace Engine;

/// <summary>A layout that arranges children below each other, starting at the top.</summary>
public sealed class Column : Line
{
    private protected override int Axis => 1;
}
