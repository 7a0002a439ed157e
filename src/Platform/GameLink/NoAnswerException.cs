namespace Platform;

/// <summary>
/// Thrown if a server accepts a connection, but closes it without an answer. The server probably has a different version of the game.
/// </summary>
public sealed class NoAnswerException(string server) : IOException($"{server} doesn't answer as this program expects.");
