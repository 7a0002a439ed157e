namespace Client;

/// <summary>The chat unfolded over the main screen, to talk while the park goes on.</summary>
[RunsAt(-1)]
public sealed class MainWorldChat : Component
{
    private const float StickWidth = 400;
    private const float ButtonHeight = 290;

    public InputField input;
    public SceneObject minObj;

    private int changedAt;
    private Component? lastFocus;

    /// <summary>One press of Enter opens it or closes it.</summary>
    internal bool HasJustChanged => World.Time.Frame <= changedAt;

    public void Open()
    {
        minObj.IsActive = false;
        Object.IsActive = true;
        changedAt = World.Time.Frame;
        input.Focus();
    }

    public void OnClickSend() => UIWorldChatPanel.Send(input, (_, _) => Util.ShowFlyText("发送失败"));

    public void OnClickMin()
    {
        minObj.IsActive = true;
        Object.IsActive = false;
        changedAt = World.Time.Frame;
    }

    /// <summary>Escape folds the chat before it leaves what is played below it.</summary>
    protected override void OnFrame()
    {
        if (UIRoot.Front is not null || World.Input.Focus is not null || !World.Input.WasPressed(Key.Escape)) return;
        World.Input.Take(Key.Escape);
        OnClickMin();
    }

    /// <summary>
    /// Enter sends and gives the keys back to the park, and takes them again to write on. With nothing to send it folds the chat.
    /// </summary>
    protected override void OnAfterFrame()
    {
        // Whoever walks by keys has no stick in the corner: the chat goes there, and leaves the player in view. A boat has a button
        // there, and the chat stays above it. In a duel the other one stands there, and the room is between the two.
        var self = GameManager.Instance.selfPlayer;
        Object.Get<UIRect>()!.Offset = !World.Input.HasMouse || self is { IsInDuel: true } ? default
            : new Vector2(-StickWidth, self is { IsInBoat: true } ? ButtonHeight : 0);
        var strokes = World.Input.Frame.Strokes;
        // The field has lost the keys to the stroke by now.
        if (lastFocus == input && strokes.Contains(Key.Escape)) OnClickMin();
        else if (!HasJustChanged && strokes.Contains(Key.Enter)) TakeEnter();
        lastFocus = World.Input.Focus;
    }

    private void TakeEnter()
    {
        if (lastFocus == input && input.Value.Length == 0) OnClickMin();
        else if (lastFocus == input) OnClickSend();
        else if (lastFocus is null && UIRoot.Front is null) input.Focus();
    }
}
