namespace Server;

/// <summary>
/// Limits how many clients can do something at the same time. Network addresses take turns, so that one with hundreds of clients doesn't hold
/// up the others.
/// </summary>
internal class FairQueue(int maxTurns)
{
    private readonly Lock changing = new();

    /// <summary>The clients that are waiting for their turn, by address. The first address is next.</summary>
    private readonly OrderedDictionary<string, Queue<TaskCompletionSource>> waiting = [];
    private int turnCount;

    /// <summary>Waits until it's the turn of a client. The turn lasts until <see cref="EndTurn"/> is called.</summary>
    public Task WaitForTurn(string address)
    {
        lock (changing)
        {
            if (turnCount < maxTurns)
            {
                turnCount++;
                return Task.CompletedTask;
            }
            var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            if (!waiting.TryGetValue(address, out var clients)) waiting[address] = clients = [];
            clients.Enqueue(turn);
            return turn.Task;
        }
    }

    public void EndTurn()
    {
        lock (changing)
        {
            if (waiting.Count == 0)
            {
                turnCount--;
                return;
            }
            var (address, clients) = waiting.GetAt(0);
            waiting.RemoveAt(0);
            clients.Dequeue().SetResult();
            if (clients.Count > 0) waiting.Add(address, clients);
        }
    }
}
