namespace Client;

/// <summary>Takes a question away, unanswered, once what it asks about is over.</summary>
public sealed class AutoClose : Component
{
    private Func<bool>? isOver;
    private Action? onCleared;

    /// <param name="onCleared">The scene has gone, and the question with it, before the player could answer.</param>
    public static void When(UIPopWindow? question, Func<bool> isOver, Action? onCleared = null)
    {
        if (question?.Object.Add<AutoClose>() is { } end) (end.isOver, end.onCleared) = (isOver, onCleared);
    }

    protected override void OnFrame()
    {
        if (isOver?.Invoke() != true) return;
        isOver = null;
        Object.Get<UIPopWindow>()?.Withdraw();
    }

    protected override void OnDestroy()
    {
        if (Object.Get<UIPopWindow>() is { m_IsClose: false }) onCleared?.Invoke();
    }
}
