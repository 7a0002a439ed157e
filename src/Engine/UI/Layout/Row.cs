namespace Engine;

/// <summary>A layout that arranges children side by side, starting at the left.</summary>
public sealed class Row : Line
{
    private protected override int Axis => 0;
}
