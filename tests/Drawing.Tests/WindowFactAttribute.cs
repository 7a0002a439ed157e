namespace Drawing.Tests;

/// <summary>A test that opens a window. It is skipped, with the reason, where none can open.</summary>
public sealed class WindowFactAttribute : FactAttribute
{
    public WindowFactAttribute() => Skip = Screen.WhatIsMissing;
}
