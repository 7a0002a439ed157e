namespace Engine;

/// <summary>Something in a content file that does not fit, with its place and what was expected.</summary>
public readonly record struct ContentError(string File, int Line, string Text)
{
    public override string ToString() => $"{File}:{Line}: {Text}";
}
