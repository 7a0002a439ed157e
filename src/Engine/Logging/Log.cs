namespace Engine;

/// <summary>The log of a world. Any thread may write to it. Subscribers are called on the thread that writes.</summary>
public sealed class Log
{
    /// <summary>
    /// Raised for each new line. Subscribers must not log errors themselves, because each error would raise the event again.
    /// </summary>
    public event Action<LogLine>? Written;

    public void Info(string text) => Write(LogKind.Info, text, "");

    public void Warning(string text) => Write(LogKind.Warning, text, "");

    public void Error(string text) => Write(LogKind.Error, text, Environment.StackTrace);

    /// <summary>Logs an exception that was caught.</summary>
    /// <param name="source">The component or object whose code threw the exception.</param>
    public void Exception(Exception failure, object? source = null)
    {
        var place = source is Component component ? $"{component.GetType().Name} on {component.Object}: "
            : source is null ? ""
            : $"{source}: ";
        Write(LogKind.Exception, $"{place}{failure.GetType().Name}: {failure.Message}", failure.ToString());
    }

    private void Write(LogKind kind, string text, string stack) => Written?.Invoke(new LogLine(kind, text, stack));
}
