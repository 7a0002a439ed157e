namespace Client;

/// <summary>The chat unfolded over the main screen, to talk while the park goes on.</summary>
[RunsAt(-1)]
public sealed class MainWorldChat : Component
{
    private const float StickWidth = 400;
    private const float ButtonHeight = 290;

    /// <summary>So long nobody presses a key to write its letter.</summary>
    private const float HoldTime = 0.25f;

    /// <summary>Whoever is so far from where they talked has gone on.</summary>
    private const float Away = 1.5f;

    public InputField input;
    public SceneObject minObj;

    /// <summary>Says how to write on: a line that was left half written shows no hint by itself.</summary>
    public SceneObject writeOnObj;

    private int changedAt;
    private Component? lastFocus;
    private bool hasJustSent;

    /// <summary>Where the player stood when the chat had their keys last.</summary>
    private Vector3 place;

    /// <summary>The key that went down on an empty line, while it may be one to walk by.</summary>
    private (Key Key, double Since) walk;

    /// <summary>One press of Enter opens it or closes it.</summary>
    internal bool HasJustChanged => World.Time.Frame <= changedAt;

    public void Open()
    {
        minObj.IsActive = false;
        Object.IsActive = true;
        changedAt = World.Time.Frame;
        input.Focus();
    }

    /// <summary>The next line can be typed at once, unless what is played lies below.</summary>
    public void OnClickSend()
    {
        hasJustSent = !input.IsEmpty;
        UIWorldChatPanel.Send(input, (_, _) => Util.ShowFlyText("发送失败"));
        if (input.IsEmpty && GameManager.Instance.selfPlayer is { IsInBoardView: true }) OnClickMin();
        else input.Focus();
    }

    /// <summary>With nothing to send it folds the chat; but some press Enter before each line.</summary>
    public void OnEntered()
    {
        if (input.IsEmpty && !hasJustSent) OnClickMin();
        else OnClickSend();
    }

    public void OnClickMin()
    {
        minObj.IsActive = true;
        Object.IsActive = false;
        changedAt = World.Time.Frame;
    }

    protected override void OnFrame()
    {
        if (UIRoot.Front is not null) return;
        var self = GameManager.Instance.selfPlayer;
        var here = self?.Transform.Position ?? place;
        if (World.Input.Focus == input)
        {
            place = here;
            GiveKeysBack();
        }
        // Escape folds the chat before it leaves what is played below it.
        else if (World.Input.Focus is null && World.Input.WasPressed(Key.Escape))
        {
            World.Input.Take(Key.Escape);
            OnClickMin();
        }
        // Whoever has gone on looks about, and so does who rides along and doesn't read here.
        else if (input.IsEmpty && Vector3.Distance(here, place) > Away
            && !(self is { IsCarried: true } && Get<UIRect>()!.Contains(World.Input.Position))) OnClickMin();
    }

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
        else if (!HasJustChanged && lastFocus is null && UIRoot.Front is null && strokes.Contains(Key.Enter)) input.Focus();
        lastFocus = World.Input.Focus;
        writeOnObj.IsActive = lastFocus != input && !input.IsEmpty;
    }

    /// <summary>Whoever holds a walking key on an empty line, or jumps there, means no letters by it.</summary>
    private void GiveKeysBack()
    {
        var keys = World.Input;
        var jumps = input.IsEmpty && keys.WasPressed(Key.Space) && keys.Frame.Strokes.Contains(Key.Space)
            && string.IsNullOrWhiteSpace(keys.Frame.Text);
        var mayWalk = keys.KeysDown.All(GameInputs.IsForWalking);
        if (!mayWalk || keys.WasPressed(walk.Key)) walk = default;
        if (mayWalk && input.IsEmpty && keys.KeysDown.FirstOrDefault(keys.WasPressed) is var key and not Key.None)
            walk = (key, World.Time.RealNow);
        if (!jumps && !(keys.IsDown(walk.Key) && World.Time.RealNow - walk.Since >= HoldTime)) return;
        walk = default;
        hasJustSent = false;
        input.Abandon();
        if (jumps) World.FindFirst<GameInputs>()?.JumpInput(true);
    }
}
