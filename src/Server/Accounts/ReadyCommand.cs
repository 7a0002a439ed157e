using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>A command that waits for its next use when it is done.</summary>
/// <param name="free">Where it waits.</param>
internal sealed class ReadyCommand(Stack<ReadyCommand> free) : SqliteCommand
{
    private bool isOver;

    public void End()
    {
        isOver = true;
        Dispose();
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing && !isOver) free.Push(this);
        else base.Dispose(disposing);
    }
}
