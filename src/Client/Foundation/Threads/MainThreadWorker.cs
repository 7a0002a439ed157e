namespace Client;

/// <summary>Runs actions from other threads on the main thread. Its owner must call Update in every frame.</summary>
public sealed class MainThreadWorker
{
    private readonly Lock actionsCallBackLock = new();
    private List<Action> actionsCallBack = [];
    private List<Action> actionsCallBackCopy = [];
    private int maindThreadId;
    private volatile bool hasStart;

    /// <summary>Remembers the current thread as the main thread.</summary>
    public void Start()
    {
        maindThreadId = Environment.CurrentManagedThreadId;
        hasStart = true;
    }

    /// <summary>Runs an action on the main thread. If another thread calls this, the action runs in the next frame.</summary>
    public void RunOnMainThread(Action action)
    {
        if (hasStart && Environment.CurrentManagedThreadId == maindThreadId)
        {
            action();
            return;
        }
        lock (actionsCallBackLock) actionsCallBack.Add(action);
    }

    public void Update()
    {
        lock (actionsCallBackLock)
        {
            if (actionsCallBack.Count == 0) return;
            (actionsCallBack, actionsCallBackCopy) = (actionsCallBackCopy, actionsCallBack);
        }
        foreach (var action in actionsCallBackCopy)
        {
            try
            {
                action();
            }
            catch (Exception failure)
            {
                // Log the error instead of throwing it, so that the other actions still run.
                LogUtil.LogError($"An action on the main thread failed: {failure}");
            }
        }
        actionsCallBackCopy.Clear();
    }
}
