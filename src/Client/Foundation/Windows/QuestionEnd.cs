namespace Client;

/// <summary>Takes a question away, unanswered, once what it asks about is over.</summary>
public sealed class QuestionEnd : Component
{
    private Func<bool>? isOver;

    public static void When(UIPopWindow? question, Func<bool> isOver) => question?.Object.Add<QuestionEnd>().isOver = isOver;

    protected override void OnFrame()
    {
        if (isOver?.Invoke() != true) return;
        isOver = null;
        Object.Get<UIPopWindow>()?.Withdraw();
    }
}
