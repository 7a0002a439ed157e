namespace Platform;

/// <summary>A server takes connections and ends each without an answer: it is of another build, and speaks otherwise.</summary>
public sealed class NoAnswerException(string server) : IOException($"{server} doesn't answer as this program expects.");
