namespace Client;

/// <summary>The large chat on the main screen. Players can write there while the game goes on.</summary>
[RunsAt(-1)]
public sealed class MainWorldChat : Component
{
    private const float JoystickWidth = 400;
    private const float ButtonHeight = 290;

    /// <summary>Seconds after which a held key makes the player walk, instead of typing a letter.</summary>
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

    /// <summary>The key that was last pressed in the empty text field, and when. If it is held, the player walks.</summary>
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

    /// <summary>Sends the message. The chat then stays open, unless it would cover a chessboard that the player is looking at.</summary>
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
        // Escape closes only the chat, and not the game behind it.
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
        // With a mouse, there is no joystick on the screen, so the chat moves into its corner. In a duel, it would hide the opponent there.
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
