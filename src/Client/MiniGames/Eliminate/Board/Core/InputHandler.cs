namespace Mellowfig.Scripts.Core;

/// <summary>Turns the pointer into what happens on the board.</summary>
[RunsAt(-10)]
public sealed class InputHandler : SingletonOnce<InputHandler>
{
    /// <summary>A drag is judged by its way in the time of one frame, however fast they come.</summary>
    private const float FrameTime = 1 / 60f;

    /// <summary>Half a square's way says where a slow hand wants to go.</summary>
    private const float ClearWay = 0.6f;

    public Camera _camera;

    private Vector2 mousePos;
    private Vector2 pressedAt;
    private Vector2 _delta;
    private bool down;
    private bool wasSecond;

    public Vector2 GetMouseWorldPos() => ToWorld(World.Input.Position);

    /// <summary>From where the pointer is to where it was.</summary>
    public Vector2 GetMouseDelta() => _delta;

    protected override void OnFrame()
    {
        var isDown = World.Input.Frame.LeftButton;
        if (isDown && !down) MouseDown(GetMouseWorldPos());
        else if (!isDown && down) MouseUp(GetMouseWorldPos());
        var isSecond = World.Input.Frame.RightButton;
        if (isSecond && !wasSecond) Tell(EventType.SubGameEliminateInputHandlerDownRight, GetMouseWorldPos());
        wasSecond = isSecond;
        if (down) MouseMove(GetMouseWorldPos());
    }

    private void MouseDown(Vector2 pos)
    {
        pressedAt = pos;
        (_delta, down) = (default, true);
        Tell(EventType.SubGameEliminateInputHandlerDown, pos);
    }

    private void MouseUp(Vector2 pos)
    {
        (_delta, down) = (default, false);
        Tell(EventType.SubGameEliminateInputHandlerUp, pos);
    }

    private void MouseMove(Vector2 pos)
    {
        var hand = World.Input.Touches[0];
        _delta = (Vector2.Distance(pressedAt, pos) >= ClearWay ? pressedAt : ToWorld(hand.Position - hand.Speed * FrameTime)) - pos;
        if (pos != mousePos) Tell(EventType.SubGameEliminateInputHandlerMove, pos);
    }

    private Vector2 ToWorld(Vector2 point) => Blocks.Square.Flat(_camera.ToWorld(point, -_camera.Transform.Position.Z));

    private void Tell(string name, Vector2 pos)
    {
        mousePos = pos;
        EventDispatcher.Instance.DispatchEvent(name, pos);
    }
}
