namespace Engine;

/// <summary>A world's log. Lines may come from any thread; subscribers get them on that thread.</summary>
public sealed class Log
{
    /// <summary>Each line as it is written. A subscriber must not write errors itself.</summary>
    public event Action<LogLine>? Written;

    public void Info(string text) => Write(LogKind.Info, text, "");

    public void Warning(string text) => Write(LogKind.Warning, text, "");

    public void Error(string text) => Write(LogKind.Error, text, Environment.StackTrace);

    /// <summary>A failure that ended one call.</summary>
    /// <param name="where">The component or object whose call it was.</param>
    public void Exception(Exception failure, object? where = null)
    {
        var place = where is Component component ? $"{component.GetType().Name} on {component.Object}: "
            : where is null ? ""
            : $"{where}: ";
        Write(LogKind.Exception, $"{place}{failure.GetType().Name}: {failure.Message}", failure.ToString());
    }

    private void Write(LogKind kind, string text, string stack) => Written?.Invoke(new LogLine(kind, text, stack));
}
