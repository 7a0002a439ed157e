namespace Engine;

/// <summary>Which sides of a UI rectangle adapt to the size of its content.</summary>
[Flags]
public enum Fit
{
    None = 0,
    Width = 1,
    Height = 2,
    Both = 3,
}
