namespace Mellowfig.Scripts.Core;

/// <summary>Turns the pointer into what happens on the board.</summary>
[RunsAt(-10)]
public sealed class InputHandler : SingletonOnce<InputHandler>
{
    /// <summary>A drag is judged by its way in the time of one frame, also when frames come faster.</summary>
    private const float JudgeTime = 1 / 62f;

    /// <summary>Half a square's way says where a slow hand wants to go.</summary>
    private const float ClearWay = 0.6f;

    public Camera _camera;

    private Vector2 mousePos;
    private Vector2 pressedAt;
    private Vector2 _delta;
    private Vector2 judgedFrom;
    private float judgedAt;
    private bool down;
    private bool wasSecond;

    public Vector2 GetMouseWorldPos() => Blocks.Square.Flat(_camera.ToWorld(World.Input.Position, -_camera.Transform.Position.Z));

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
        (judgedFrom, judgedAt, _delta, down) = (pos, World.Time.UnscaledNow, default, true);
        Tell(EventType.SubGameEliminateInputHandlerDown, pos);
    }

    private void MouseUp(Vector2 pos)
    {
        (_delta, down) = (default, false);
        Tell(EventType.SubGameEliminateInputHandlerUp, pos);
    }

    private void MouseMove(Vector2 pos)
    {
        if (World.Time.UnscaledNow - judgedAt >= JudgeTime)
        {
            _delta = Vector2.Distance(pressedAt, pos) >= ClearWay ? pressedAt - pos : judgedFrom - pos;
            (judgedFrom, judgedAt) = (pos, World.Time.UnscaledNow);
        }
        if (pos != mousePos) Tell(EventType.SubGameEliminateInputHandlerMove, pos);
    }

    private void Tell(string name, Vector2 pos)
    {
        mousePos = pos;
        EventDispatcher.Instance.DispatchEvent(name, pos);
    }
}
