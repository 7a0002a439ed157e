namespace Client;

/// <summary>
/// Asks the server for the cue, which teammates share, when the player touches the controls. If they let go before the server has answered,
/// their action waits.
/// </summary>
internal sealed class CueRequest
{
    private bool isWaiting;
    private Action? late;

    /// <summary>Whether the server has given the cue to the player.</summary>
    public bool IsGranted { get; private set; }

    /// <summary>Whether the player has let go, but the server hasn't answered yet.</summary>
    public bool HasWaitingAction => late is not null;

    public void Send()
    {
        (isWaiting, IsGranted, late) = (true, false, null);
        GameService.Instance.BilliardStartOperate(_ => OnAnswer(true), (_, _) => OnAnswer(false));
    }

    /// <summary>Runs an action as soon as the server has answered whether the player gets the cue.</summary>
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
