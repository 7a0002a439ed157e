namespace Client;

/// <summary>
/// The cue is asked for as a finger comes down. On a slow line the finger may be gone before the answer: what it did waits
/// for it.
/// </summary>
internal sealed class CueRequest
{
    private bool isAsking;
    private Action? late;

    public void Send()
    {
        (isAsking, late) = (true, null);
        GameService.Instance.BilliardStartOperate(_ => OnAnswer(), (_, _) => OnAnswer());
    }

    /// <summary>Runs something as soon as it is known whether the player has the cue.</summary>
    public void Then(Action act)
    {
        if (isAsking) late = act;
        else act();
    }

    private void OnAnswer()
    {
        isAsking = false;
        var act = late;
        late = null;
        act?.Invoke();
    }
}
