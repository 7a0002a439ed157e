namespace Engine;

/// <summary>A line of the log. Errors and exceptions have a stack trace.</summary>
public readonly record struct LogLine(LogKind Kind, string Text, string Stack);
