namespace Client;

/// <summary>The stick of a mini-game: it stays where it is or comes to the finger, and the keys move it too.</summary>
public class SubGameVirtualJoystick : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Sensitivity = 2.5f;
    private const float DeadZone = 0.2f;

    /// <summary>Where a stick that isn't fixed may stand; the stick holds on to the middle of its left side.</summary>
    public UIRect containerRect;
    public UIRect joystickRect;
    public UIRect? handleRect;

    /// <summary>How far the knob moves.</summary>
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

    /// <summary>Gets where the stick points, each time it is moved, and zero when it is let go.</summary>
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
        // One that came to the finger may still be hidden, and is not laid out then.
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

    /// <summary>A stick that goes at the end of a round doesn't hear the finger go.</summary>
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

    /// <summary>The pointer, seen from the middle of the container's left side.</summary>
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

    /// <summary>The first of two keys wins.</summary>
    private float Pressed(Key more, Key less) =>
        World.Input.Steers(more) ? keyboardInputValue : World.Input.Steers(less) ? -keyboardInputValue : 0;

    private void MoveKnob(Vector2 way) => handleRect?.Offset = Limit(way) * joystickRange;

    private void Send(Vector2 way) => joystickOutputEvent?.Invoke(way * magnitudeMultiplier);
}
