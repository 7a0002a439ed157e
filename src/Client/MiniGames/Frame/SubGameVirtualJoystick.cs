namespace Client;

/// <summary>
/// An on-screen joystick for mini-games. It stays in place or appears under the player's finger, and can also be moved with the keyboard.
/// </summary>
public class SubGameVirtualJoystick : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Sensitivity = 2.5f;
    private const float DeadZone = 0.2f;

    /// <summary>The area in which the joystick can appear. The joystick must be anchored to the middle of the area's left edge.</summary>
    public UIRect containerRect;
    public UIRect joystickRect;
    public UIRect? handleRect;

    /// <summary>How far the knob can move from the joystick's centre, in UI units.</summary>
    public float joystickRange = 50;
    public float magnitudeMultiplier = 1;
    public bool invertXOutputValue;
    public bool invertYOutputValue;
    public bool enableWASD;
    public bool fixedPosition;
    public bool hideWhenRelease;
    public float delayShowDuration;
    public float delayHideDuration;
    public float doubleClickDetectInterval = 0.2f;
    public float keyboardInputValue = 2;
    public Signal doubleClickEvent = new();
    public Signal releaseEvent = new();

    private float delayShowTimer;
    private bool waitShowJoyStick;
    private float delayHideTimer;
    private bool waitHideJoyStick;
    private double lastClickTime;
    private int clickCount;
    private bool isTouching;
    private Vector2 keyboardMove;
    private Vector2 originJoystickPosition;

    /// <summary>Raised with the joystick's direction in every frame while the player uses it, and with zero on release.</summary>
    public event Action<Vector2>? joystickOutputEvent;

    public void OnPointerDown(PointerEvent pointer)
    {
        isTouching = true;
        if (!fixedPosition) joystickRect.Offset = GetOffsetFromLeftEdge(pointer);
        if (hideWhenRelease)
        {
            waitHideJoyStick = false;
            waitShowJoyStick = true;
            delayShowTimer = 0;
        }
        OnPointerHeld(pointer);
        clickCount++;
        if (World.Time.Now - lastClickTime < doubleClickDetectInterval && clickCount >= 2)
        {
            doubleClickEvent.Invoke();
            clickCount = 0;
        }
        lastClickTime = World.Time.Now;
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        // A hidden joystick has no layout yet, so calculate the direction from its offset.
        var local = fixedPosition
            ? joystickRect.FromSurface(pointer.Position) - joystickRect.Corner - joystickRect.Actual / 2
            : GetOffsetFromLeftEdge(pointer) - joystickRect.Offset;
        var direction = local / joystickRect.Size * Sensitivity;
        MoveKnob(direction);
        if (direction.Length() < DeadZone) direction = default;
        ReportDirection(new Vector2(invertXOutputValue ? -direction.X : direction.X, invertYOutputValue ? -direction.Y : direction.Y));
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        isTouching = false;
        ReportDirection(default);
        MoveKnob(default);
        if (hideWhenRelease)
        {
            waitShowJoyStick = false;
            waitHideJoyStick = true;
            delayHideTimer = 0;
        }
        releaseEvent.Invoke();
    }

    protected override void OnStart()
    {
        MoveKnob(default);
        originJoystickPosition = joystickRect.Offset;
        if (hideWhenRelease) joystickRect.Object.IsActive = false;
    }

    /// <summary>Release the joystick when it is hidden, because the event for letting go doesn't arrive then.</summary>
    protected override void OnDisable() => isTouching = false;

    protected override void OnFrame()
    {
        if (enableWASD && !isTouching) MoveByKeyboard();
        if (waitShowJoyStick && (delayShowTimer += World.Time.Delta) >= delayShowDuration)
        {
            waitShowJoyStick = false;
            if (isTouching) joystickRect.Object.IsActive = true;
        }
        if (waitHideJoyStick && (delayHideTimer += World.Time.Delta) >= delayHideDuration)
        {
            waitHideJoyStick = false;
            joystickRect.Offset = originJoystickPosition;
            joystickRect.Object.IsActive = false;
        }
    }

    private static Vector2 LimitLengthToOne(Vector2 direction) => direction.Length() > 1 ? Maths.Normalize(direction) : direction;

    /// <summary>Returns the pointer's position, measured from the middle of the container's left edge.</summary>
    private Vector2 GetOffsetFromLeftEdge(PointerEvent pointer) =>
        containerRect.FromSurface(pointer.Position) - containerRect.Corner - new Vector2(0, containerRect.Height / 2);

    private void MoveByKeyboard()
    {
        var direction = new Vector2(GetKeyDirection(Key.D, Key.A) + GetKeyDirection(Key.Right, Key.Left),
            GetKeyDirection(Key.W, Key.S) + GetKeyDirection(Key.Up, Key.Down));
        if (direction == default && keyboardMove == default) return;
        keyboardMove = direction;
        MoveKnob(direction);
        ReportDirection(LimitLengthToOne(direction));
    }

    /// <summary>Returns the direction for two opposite keys. If the player holds both, the positive key counts.</summary>
    private float GetKeyDirection(Key positiveKey, Key negativeKey) =>
        World.Input.IsHeldForGame(positiveKey) ? keyboardInputValue : World.Input.IsHeldForGame(negativeKey) ? -keyboardInputValue : 0;

    private void MoveKnob(Vector2 direction) => handleRect?.Offset = LimitLengthToOne(direction) * joystickRange;

    private void ReportDirection(Vector2 direction) => joystickOutputEvent?.Invoke(direction * magnitudeMultiplier);
}
