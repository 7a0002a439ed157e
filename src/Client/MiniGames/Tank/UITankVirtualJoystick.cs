namespace Client;

/// <summary>The stick that steers the tank, with the keys W, A, S and D beside it.</summary>
public sealed class UITankVirtualJoystick : Component, IPointerDown, IPointerHeld, IPointerUp
{
    private const float Sensitivity = 2.5f;
    private const float DeadZone = 0.2f;

    public UIRect containerRect;
    public UIRect? handleRect;

    /// <summary>How far the knob moves.</summary>
    public float joystickRange = 50;
    public float magnitudeMultiplier = 1;
    public bool invertXOutputValue;
    public bool invertYOutputValue;
    public bool enableWASD;
    public float keyboardInputValue = 2;

    private bool isTouching;
    private Vector2 keyboardMove;

    /// <summary>Gets where the stick points, each time it is moved, and zero when it is let go.</summary>
    public event Action<Vector2>? joystickOutputEvent;

    public void OnPointerDown(PointerEvent pointer)
    {
        isTouching = true;
        OnPointerHeld(pointer);
    }

    public void OnPointerHeld(PointerEvent pointer)
    {
        var way = containerRect.FromSurface(pointer.Position) / containerRect.Actual * Sensitivity;
        MoveKnob(way);
        // The knob follows the finger in the dead zone too.
        if (way.Length() < DeadZone) way = default;
        Send(new Vector2(invertXOutputValue ? -way.X : way.X, invertYOutputValue ? -way.Y : way.Y));
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        isTouching = false;
        Send(default);
        MoveKnob(default);
    }

    protected override void OnStart() => MoveKnob(default);

    protected override void OnFrame()
    {
        if (!enableWASD || isTouching) return;
        var way = new Vector2(Pressed(Key.D, Key.A), Pressed(Key.W, Key.S));
        if (way == default && keyboardMove == default) return;
        keyboardMove = way;
        Send(Limit(way));
        MoveKnob(way);
    }

    private static Vector2 Limit(Vector2 way) => way.Length() > 1 ? Maths.Normalize(way) : way;

    /// <summary>The first of two keys wins.</summary>
    private float Pressed(Key more, Key less) => World.Input.IsDown(more) ? keyboardInputValue : World.Input.IsDown(less) ? -keyboardInputValue : 0;

    private void MoveKnob(Vector2 way) => handleRect?.Offset = Limit(way) * joystickRange;

    private void Send(Vector2 way) => joystickOutputEvent?.Invoke(way * magnitudeMultiplier);
}
