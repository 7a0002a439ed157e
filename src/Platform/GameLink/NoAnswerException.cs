namespace Platform;

/// <summary>
/// The server has accepted the connection, but closed it without an answer. It probably has a different version of the game.
/// </summary>
public sealed class NoAnswerException(string server) : IOException($"{server} doesn't answer as this program expects.");
