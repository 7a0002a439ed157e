namespace Engine;

/// <summary>One line of the log, with the calls that led to it where it tells of a failure.</summary>
public readonly record struct LogLine(LogKind Kind, string Text, string Stack);
