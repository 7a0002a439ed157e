namespace Client;

/// <summary>The large chat on the main screen. The game continues while players type.</summary>
[RunsAt(-1)]
public sealed class MainWorldChat : Component
{
    private const float JoystickWidth = 400;
    private const float ButtonHeight = 290;

    /// <summary>How long a key must be held to make the player walk instead of typing a letter, in seconds.</summary>
    private const float HoldTime = 0.25f;

    /// <summary>How far the player can walk before an unused chat closes, in units.</summary>
    private const float MaxWalkDistance = 1.5f;

    public InputField input;
    public SceneObject minObj;

    /// <summary>A hint that the player can continue a half-written message.</summary>
    public SceneObject writeOnObj;

    private int lastToggleFrame;
    private Component? lastFocus;
    private bool hasJustSent;

    /// <summary>Where the player stood when they last typed in the chat.</summary>
    private Vector3 place;

    /// <summary>The last key that was pressed in the empty text field, and when. Holding it makes the player walk.</summary>
    private (Key Key, double Since) walk;

    /// <summary>Whether the chat was opened or closed in this frame, so that a single press of Enter doesn't do both.</summary>
    internal bool WasJustToggled => World.Time.Frame <= lastToggleFrame;

    public void Open()
    {
        minObj.IsActive = false;
        Object.IsActive = true;
        lastToggleFrame = World.Time.Frame;
        input.Focus();
    }

    /// <summary>
    /// Sends the message. Then closes the chat if the player is looking at a chessboard, because the chat would cover it.
    /// </summary>
    public void OnClickSend()
    {
        hasJustSent = !input.IsEmpty;
        UIWorldChatPanel.SendText(input, (_, _) => Util.ShowFlyText("发送失败"));
        if (input.IsEmpty && GameManager.Instance.selfPlayer is { IsInBoardView: true }) OnClickMin();
        else input.Focus();
    }

    /// <summary>Sends the message, or closes the chat if there is none. An extra Enter right after a message is ignored.</summary>
    public void OnEntered()
    {
        if (input.IsEmpty && !hasJustSent) OnClickMin();
        else OnClickSend();
    }

    public void OnClickMin()
    {
        minObj.IsActive = true;
        Object.IsActive = false;
        lastToggleFrame = World.Time.Frame;
    }

    protected override void OnFrame()
    {
        if (UIRoot.Front is not null) return;
        var self = GameManager.Instance.selfPlayer;
        var position = self?.Transform.Position ?? place;
        if (World.Input.Focus == input)
        {
            place = position;
            ReleaseWalkingKeys();
        }
        // After Escape has closed the chat, the same key press must do nothing else.
        else if (World.Input.Focus is null && World.Input.WasPressed(Key.Escape))
        {
            World.Input.MarkHandled(Key.Escape);
            OnClickMin();
        }
        // Close an empty chat when the player walks away. On a ride, it stays open while the mouse is over it.
        else if (input.IsEmpty && Vector3.Distance(position, place) > MaxWalkDistance
            && !(self is { IsCarried: true } && Get<UIRect>()!.Contains(World.Input.PointerPosition))) OnClickMin();
    }

    protected override void OnAfterFrame()
    {
        // With a mouse, move the chat into the corner where touch players have a joystick. In duels, keep that corner free for the
        // opponent.
        var self = GameManager.Instance.selfPlayer;
        Object.Get<UIRect>()!.Offset = !World.Input.HasMouse || self is { IsInDuel: true } ? default
            : new Vector2(-JoystickWidth, self is { IsInBoat: true } ? ButtonHeight : 0);
        var strokes = World.Input.Frame.KeyStrokes;
        // Escape has already removed the focus from the text field, so check the previous frame's focus.
        if (lastFocus == input && strokes.Contains(Key.Escape)) OnClickMin();
        else if (!WasJustToggled && lastFocus is null && UIRoot.Front is null && strokes.Contains(Key.Enter)) input.Focus();
        lastFocus = World.Input.Focus;
        writeOnObj.IsActive = lastFocus != input && !input.IsEmpty;
    }

    /// <summary>Takes the focus from the empty text field if the player presses keys to walk or jump.</summary>
    private void ReleaseWalkingKeys()
    {
        var keys = World.Input;
        var jumps = input.IsEmpty && keys.WasPressed(Key.Space) && keys.Frame.KeyStrokes.Contains(Key.Space)
            && string.IsNullOrWhiteSpace(keys.Frame.Text);
        var mayWalk = keys.KeysDown.All(GameInputs.IsMovementKey);
        if (!mayWalk || keys.WasPressed(walk.Key)) walk = default;
        if (mayWalk && input.IsEmpty && keys.KeysDown.FirstOrDefault(keys.WasPressed) is var key and not Key.None)
            walk = (key, World.Time.RealNow);
        if (!jumps && !(keys.IsDown(walk.Key) && World.Time.RealNow - walk.Since >= HoldTime)) return;
        walk = default;
        hasJustSent = false;
        input.ClearAndUnfocus();
        if (jumps) World.FindFirst<GameInputs>()?.JumpInput(true);
    }
}
