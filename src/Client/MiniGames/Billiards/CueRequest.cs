namespace Client;

/// <summary>
/// The cue is asked for as a finger comes down. On a slow line the finger may be gone before the answer: what it did waits
/// for it, and until then no other touch changes it.
/// </summary>
internal sealed class CueRequest
{
    private bool isAsking;
    private Action? late;

    /// <summary>The server has given the player the cue.</summary>
    public bool IsGranted { get; private set; }

    /// <summary>The finger has done its part.</summary>
    public bool IsLate => late is not null;

    public void Send()
    {
        (isAsking, IsGranted, late) = (true, false, null);
        GameService.Instance.BilliardStartOperate(_ => OnAnswer(true), (_, _) => OnAnswer(false));
    }

    /// <summary>Runs something as soon as it is known whether the player has the cue.</summary>
    public void Then(Action act)
    {
        if (isAsking) late ??= act;
        else act();
    }

    private void OnAnswer(bool isGranted)
    {
        (isAsking, IsGranted) = (false, isGranted);
        var act = late;
        late = null;
        act?.Invoke();
    }
}
