namespace Client;

/// <summary>A request to the server to use the cue. Teammates share one cue, so only one of them can have it.</summary>
internal sealed class CueRequest
{
    private bool isWaiting;
    private Action? late;

    /// <summary>Whether the server has let the player use the cue.</summary>
    public bool IsGranted { get; private set; }

    /// <summary>Whether an action is waiting for the server's answer.</summary>
    public bool HasWaitingAction => late is not null;

    public void Send()
    {
        (isWaiting, IsGranted, late) = (true, false, null);
        GameService.Instance.BilliardStartOperate(_ => OnAnswer(true), (_, _) => OnAnswer(false));
    }

    /// <summary>
    /// Runs an action at once, or after the server's answer if it hasn't arrived yet. While an action is waiting, others are ignored.
    /// </summary>
    public void RunAfterAnswer(Action action)
    {
        if (isWaiting) late ??= action;
        else action();
    }

    private void OnAnswer(bool isGranted)
    {
        (isWaiting, IsGranted) = (false, isGranted);
        var action = late;
        late = null;
        action?.Invoke();
    }
}
