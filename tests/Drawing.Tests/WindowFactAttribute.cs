namespace Drawing.Tests;

/// <summary>Marks a test that opens a window. It is skipped on machines that can't open one.</summary>
public sealed class WindowFactAttribute : FactAttribute
{
    public WindowFactAttribute() => Skip = Screen.Problem;
}
