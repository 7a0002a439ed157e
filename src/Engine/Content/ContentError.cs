namespace Engine;

/// <summary>A mistake in a content file, with the file, the line, and a message.</summary>
public readonly record struct ContentError(string File, int Line, string Text)
{
    public override string ToString() => $"{File}:{Line}: {Text}";
}
