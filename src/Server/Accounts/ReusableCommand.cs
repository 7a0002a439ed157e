using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>A prepared database command that returns to a pool when it's disposed.</summary>
/// <param name="freeCommands">The pool for commands with the same text.</param>
internal sealed class ReusableCommand(Stack<ReusableCommand> freeCommands) : SqliteCommand
{
    private bool isDestroyed;

    public void Destroy()
    {
        isDestroyed = true;
        Dispose();
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing && !isDestroyed) freeCommands.Push(this);
        else base.Dispose(disposing);
    }
}
