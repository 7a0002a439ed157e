namespace Client;

/// <summary>A joystick on the screen. The farther the player pushes it, the faster they walk.</summary>
public sealed class Joystick : Component, IPointerDown, IPointerHeld, IPointerUp
{
    public SceneObject knob;
    public float reach = 90;
    public UICanvasControllerInput control;

    public void OnPointerDown(PointerEvent pointer) => Steer(pointer);

    public void OnPointerHeld(PointerEvent pointer) => Steer(pointer);

    public void OnPointerUp(PointerEvent pointer)
    {
        knob.Transform.LocalPosition = default;
        control.VirtualMoveInput(default);
    }

    private void Steer(PointerEvent pointer)
    {
        var local = Transform.ToLocal(World.Ui.ToWorld(pointer.Position));
        var way = new Vector2(local.X, local.Y);
        if (way.Length() > reach) way = Maths.Normalize(way) * reach;
        knob.Transform.LocalPosition = new Vector3(way, 0);
        control.VirtualMoveInput(way / reach);
    }
}
