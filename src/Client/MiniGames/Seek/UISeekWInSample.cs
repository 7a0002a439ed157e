namespace Gallery;

public sealed class UISeekWInSample : Sample
{
    public void Won() => UIManager.Instance.OpenPopWindow(UIDef.FindSomethingWin);

    public void Lost() => UIManager.Instance.OpenPopWindow(UIDef.FindSomethingLose);

    public void Leave() => UIManager.Instance.OpenPopWindow(UIDef.FindSomethingExit);
}
