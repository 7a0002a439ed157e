/*
 * Classifies log lines, with one kind for each public writing method of Log.
 */
namespace Engine;

public enum LogKind
{
    Info,
    Warning,
    Error,
    Exception,
}
