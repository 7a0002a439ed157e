namespace Mellowfig.Scripts.Core;

/// <summary>Turns clicks and drags on the match-three board into events.</summary>
[RunsAt(-10)]
public sealed class InputHandler : SingletonOnce<InputHandler>
{
    /// <summary>A quick drag must go far enough within this time, in seconds. This makes drags the same at all frame rates.</summary>
    private const float FrameTime = 1 / 60f;

    /// <summary>How far players must drag, in world units, if they drag slowly.</summary>
    private const float MinSlowDrag = 0.6f;

    public Camera _camera;

    private Vector2 mousePos;
    private Vector2 pressedAt;
    private Vector2 _delta;
    private bool down;
    private bool wasRightDown;

    public Vector2 GetMouseWorldPos() => ToWorld(World.Input.PointerPosition);

    /// <summary>Returns the opposite of the pointer's latest movement, in world units.</summary>
    public Vector2 GetMouseDelta() => _delta;

    protected override void OnFrame()
    {
        var isDown = World.Input.Frame.IsLeftButtonDown;
        if (isDown && !down) MouseDown(GetMouseWorldPos());
        else if (!isDown && down) MouseUp(GetMouseWorldPos());
        var isRightDown = World.Input.Frame.IsRightButtonDown;
        if (isRightDown && !wasRightDown) DispatchPointerEvent(EventType.SubGameEliminateInputHandlerDownRight, GetMouseWorldPos());
        wasRightDown = isRightDown;
        if (down) MouseMove(GetMouseWorldPos());
    }

    private void MouseDown(Vector2 worldPosition)
    {
        pressedAt = worldPosition;
        (_delta, down) = (default, true);
        DispatchPointerEvent(EventType.SubGameEliminateInputHandlerDown, worldPosition);
    }

    private void MouseUp(Vector2 worldPosition)
    {
        (_delta, down) = (default, false);
        DispatchPointerEvent(EventType.SubGameEliminateInputHandlerUp, worldPosition);
    }

    private void MouseMove(Vector2 worldPosition)
    {
        var touch = World.Input.Touches[0];
        _delta = (Vector2.Distance(pressedAt, worldPosition) >= MinSlowDrag ? pressedAt : ToWorld(touch.Position - touch.Speed * FrameTime))
            - worldPosition;
        if (worldPosition != mousePos) DispatchPointerEvent(EventType.SubGameEliminateInputHandlerMove, worldPosition);
    }

    private Vector2 ToWorld(Vector2 screenPoint) => Blocks.Square.DropZ(_camera.ToWorld(screenPoint, -_camera.Transform.Position.Z));

    private void DispatchPointerEvent(string eventName, Vector2 worldPosition)
    {
        mousePos = worldPosition;
        EventDispatcher.Instance.DispatchEvent(eventName, worldPosition);
    }
}
