using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>A database command that can be used again. Disposing it only returns it to the free commands.</summary>
/// <param name="freeCommands">The free commands with the same text.</param>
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
