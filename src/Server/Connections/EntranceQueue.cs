namespace Server;

/// <summary>
/// Limits how often clients that haven't logged in can cause slow work, such as setting up the encryption. Otherwise, a few hundred of them
/// could slow down the whole park.
/// </summary>
/// <param name="maxTurns">How many clients can begin their work within the turn time.</param>
internal sealed class EntranceQueue(int maxTurns, TimeSpan turnTime)
{
    private readonly FairQueue queue = new(maxTurns);

    /// <summary>
    /// Begins some work for a client when it's the client's turn, and waits until the work has finished. Does nothing if the connection is
    /// closed before.
    /// </summary>
    public async Task Run(string address, Func<Task> work, CancellationToken connectionClosed)
    {
        var turn = queue.WaitForTurn(address);
        try
        {
            await turn.WaitAsync(connectionClosed).ConfigureAwait(false);
        }
        catch (OperationCanceledException)
        {
            // Free the connection's memory now, and pass the turn on as soon as it comes.
            _ = turn.ContinueWith(_ => queue.EndTurn(), TaskScheduler.Default);
            return;
        }
        // Don't wait for the work itself, because it may need further data from a slow or silent client.
        _ = EndTurnLater();
        await work().ConfigureAwait(false);
    }

    private async Task EndTurnLater()
    {
        await Task.Delay(turnTime).ConfigureAwait(false);
        queue.EndTurn();
    }
}
