namespace Client;

/// <summary>Closes a dialog automatically when its question no longer applies.</summary>
public sealed class AutoClose : Component
{
    private Func<bool>? isOver;
    private Action? onCleared;

    /// <param name="onCleared">Runs if the scene ends before the player has answered.</param>
    public static void When(UIPopWindow? question, Func<bool> isOver, Action? onCleared = null)
    {
        if (question?.Object.Add<AutoClose>() is { } end) (end.isOver, end.onCleared) = (isOver, onCleared);
    }

    protected override void OnFrame()
    {
        if (isOver?.Invoke() != true) return;
        isOver = null;
        Object.Get<UIPopWindow>()?.CloseWithoutAnswer();
    }

    protected override void OnDestroy()
    {
        if (Object.Get<UIPopWindow>() is { m_IsClose: false }) onCleared?.Invoke();
    }
}
