/*
 * Queues tasks in a blocking collection, from which one background thread, started by the
 * constructor, takes and runs them in order. Dispose cancels the token, which ends that thread's
 * loop and closes the queue. Tasks that arrive after the closing are dropped without an error.
 */
using System.Collections.Concurrent;

namespace Client;

/// <summary>Runs tasks one after the other on a separate thread.</summary>
public class TaskSingleScheduler : TaskScheduler, IDisposable
{
    private readonly BlockingCollection<Task> tasksCollection = [];
    private readonly CancellationTokenSource source = new();

    public TaskSingleScheduler()
    {
        new Thread(RunTasks) { IsBackground = true, Name = GetType().Name }.Start();
    }

    /// <summary>Stops the thread after the current task. Waiting tasks never run.</summary>
    public void Dispose()
    {
        source.Cancel();
        GC.SuppressFinalize(this);
    }

    protected override void QueueTask(Task task)
    {
        if (!tasksCollection.IsAddingCompleted) tasksCollection.Add(task);
    }

    /// <summary>
    /// Refusing to run inline keeps tasks on the worker thread, so a task must not block on another
    /// one queued here.
    /// </summary>
    protected override bool TryExecuteTaskInline(Task task, bool taskWasPreviouslyQueued) => false;

    protected override IEnumerable<Task> GetScheduledTasks() => tasksCollection.ToArray();

    private void RunTasks()
    {
        try
        {
            foreach (var task in tasksCollection.GetConsumingEnumerable(source.Token)) TryExecuteTask(task);
        }
        catch (OperationCanceledException)
        {
            tasksCollection.CompleteAdding();
        }
    }
}
