namespace Client;

/// <summary>
/// An on-screen joystick for mini-games. It stays in place or appears under the player's finger, and can also be moved with the keyboard.
/// </summary>
public class SubGameVirtualJoystick : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Sensitivity = 2.5f;
    private const float DeadZone = 0.2f;

    /// <summary>
    /// The area in which a joystick without a fixed position can appear. The joystick must be anchored to the middle of its left edge.
    /// </summary>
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

    /// <summary>Raised with the joystick's direction whenever it changes, and with zero when the player releases the joystick.</summary>
    public event Action<Vector2>? joystickOutputEvent;

    public void OnPointerDown(PointerEvent pointer)
    {
        isTouching = true;
        if (!fixedPosition) joystickRect.Offset = FromLeft(pointer);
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
        // A joystick without a fixed position may still be hidden. Its layout isn't known then, so use its offset.
        var local = fixedPosition
            ? joystickRect.FromSurface(pointer.Position) - joystickRect.Corner - joystickRect.Actual / 2
            : FromLeft(pointer) - joystickRect.Offset;
        var way = local / joystickRect.Size * Sensitivity;
        MoveKnob(way);
        if (way.Length() < DeadZone) way = default;
        Send(new Vector2(invertXOutputValue ? -way.X : way.X, invertYOutputValue ? -way.Y : way.Y));
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        isTouching = false;
        Send(default);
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

    /// <summary>A joystick that disappears while the player holds it is never told that they have let go.</summary>
    protected override void OnDisable() => isTouching = false;

    protected override void OnFrame()
    {
        if (enableWASD && !isTouching) TakeKeys();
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

    private static Vector2 Limit(Vector2 way) => way.Length() > 1 ? Maths.Normalize(way) : way;

    /// <summary>Returns the pointer's position, measured from the middle of the container's left edge.</summary>
    private Vector2 FromLeft(PointerEvent pointer) =>
        containerRect.FromSurface(pointer.Position) - containerRect.Corner - new Vector2(0, containerRect.Height / 2);

    private void TakeKeys()
    {
        var way = new Vector2(Pressed(Key.D, Key.A) + Pressed(Key.Right, Key.Left), Pressed(Key.W, Key.S) + Pressed(Key.Up, Key.Down));
        if (way == default && keyboardMove == default) return;
        keyboardMove = way;
        MoveKnob(way);
        Send(Limit(way));
    }

    /// <summary>Returns the direction for two opposite keys. If both are pressed, the first one wins.</summary>
    private float Pressed(Key more, Key less) =>
        World.Input.Steers(more) ? keyboardInputValue : World.Input.Steers(less) ? -keyboardInputValue : 0;

    private void MoveKnob(Vector2 way) => handleRect?.Offset = Limit(way) * joystickRange;

    private void Send(Vector2 way) => joystickOutputEvent?.Invoke(way * magnitudeMultiplier);
}
