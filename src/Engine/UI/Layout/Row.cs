namespace Engine;

/// <summary>A layout that arranges children from left to right.</summary>
public sealed class Row : Line
{
    private protected override int Axis => 0;
}
