namespace Client;

/// <summary>Shown while the other player decides whether to play the next level.</summary>
public sealed class UISeekWait : UIPopWindow
{
    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        EventDispatcher.Instance.AddListener(EventType.FindSomethingWaitClose, Close);
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameFindSomething>()?.FindSomethingInfo
            is { State: DefProto.FindSomething.Types.State.Running })
            Close();
    }
}
