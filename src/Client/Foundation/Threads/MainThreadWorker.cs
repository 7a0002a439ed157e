namespace Client;

/// <summary>Brings work from other threads to the main one, where its owner drains it once a frame.</summary>
public sealed class MainThreadWorker
{
    private readonly Lock actionsCallBackLock = new();
    private List<Action> actionsCallBack = [];
    private List<Action> actionsCallBackCopy = [];
    private int maindThreadId;
    private volatile bool hasStart;

    /// <summary>Called by the owner on the main thread.</summary>
    public void Start()
    {
        maindThreadId = Environment.CurrentManagedThreadId;
        hasStart = true;
    }

    /// <summary>Runs an action at once when called on the main thread, else in the owner's next frame.</summary>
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
            catch (Exception)
            {
                // One failing action must neither stop the others nor reach the owner.
            }
        }
        actionsCallBackCopy.Clear();
    }
}
