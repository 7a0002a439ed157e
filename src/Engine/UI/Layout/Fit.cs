namespace Engine;

/// <summary>Which dimensions of a UI rectangle adapt to its content.</summary>
[Flags]
public enum Fit
{
    None = 0,
    Width = 1,
    Height = 2,
    Both = 3,
}
