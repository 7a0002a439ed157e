namespace Engine;

/// <summary>Which sides of a rectangle are as long as what is in it asks.</summary>
[Flags]
public enum Fit
{
    None = 0,
    Width = 1,
    Height = 2,
    Both = 3,
}
