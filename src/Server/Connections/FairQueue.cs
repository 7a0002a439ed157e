namespace Server;

/// <summary>
/// Limits how many clients can do something at the same time. Network addresses take turns, so that one with hundreds of clients doesn't hold
/// up the others.
/// </summary>
/// <param name="isNewestFirst">Whether the newest client of an address is next, because older ones may have given up already.</param>
internal class FairQueue(int maxTurns, bool isNewestFirst = false)
{
    private readonly Lock changing = new();

    /// <summary>The clients that are waiting for their turn, by address. The first address is next.</summary>
    private readonly OrderedDictionary<string, LinkedList<TaskCompletionSource>> waiting = [];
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
            clients.AddLast(turn);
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
            var next = isNewestFirst ? clients.Last! : clients.First!;
            clients.Remove(next);
            next.Value.SetResult();
            if (clients.Count > 0) waiting.Add(address, clients);
        }
    }
}
