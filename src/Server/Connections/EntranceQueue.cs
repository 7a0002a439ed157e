namespace Server;

/// <summary>
/// Lets clients that haven't logged in cause slow work only one after the other, such as setting up the encryption. Otherwise, a few
/// hundred of them could slow down the whole park.
/// </summary>
internal sealed class EntranceQueue
{
    /// <summary>Maximum duration of a turn. After that, the client is probably waiting for the network.</summary>
    private static readonly TimeSpan MaxTurn = TimeSpan.FromMilliseconds(10);

    private readonly Lock changing = new();

    /// <summary>Clients that are waiting for their turn, by address. Each address gets one turn in every round.</summary>
    private readonly OrderedDictionary<string, Queue<TaskCompletionSource>> waiting = [];
    private bool isBusy;

    /// <summary>Begins some work for a client when it's the client's turn, and waits until the work has finished.</summary>
    public async Task Run(string address, Func<Task> work)
    {
        await WaitForTurn(address).ConfigureAwait(false);
        Task task;
        try
        {
            task = work();
            await Task.WhenAny(task, Task.Delay(MaxTurn)).ConfigureAwait(false);
        }
        finally
        {
            StartNextTurn();
        }
        await task.ConfigureAwait(false);
    }

    private Task WaitForTurn(string address)
    {
        lock (changing)
        {
            if (!isBusy)
            {
                isBusy = true;
                return Task.CompletedTask;
            }
            var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            if (!waiting.TryGetValue(address, out var clients)) waiting[address] = clients = [];
            clients.Enqueue(turn);
            return turn.Task;
        }
    }

    private void StartNextTurn()
    {
        lock (changing)
        {
            isBusy = waiting.Count > 0;
            if (!isBusy) return;
            var (address, clients) = waiting.GetAt(0);
            waiting.RemoveAt(0);
            clients.Dequeue().SetResult();
            // The address has to wait for all others before its next turn.
            if (clients.Count > 0) waiting.Add(address, clients);
        }
    }
}
