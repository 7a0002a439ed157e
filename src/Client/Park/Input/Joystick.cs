namespace Client;

/// <summary>A stick on the screen: the further from its middle, the faster.</summary>
public sealed class Joystick : Component, IPointerDown, IPointerDrag, IPointerUp
{
    public Transform knob;
    public float reach = 90;
    public UICanvasControllerInput control;

    public void OnPointerDown(Pointer pointer) => Steer(pointer);

    public void OnPointerDrag(Pointer pointer) => Steer(pointer);

    public void OnPointerUp(Pointer pointer)
    {
        knob.LocalPosition = default;
        control.VirtualMoveInput(default);
    }

    private void Steer(Pointer pointer)
    {
        var way = new Vector2(0);
        var point = World.Ui.ToWorld(pointer.Position);
        var local = Transform.ToLocal(point);
        way = new Vector2(local.X, local.Y);
        if (way.Length() > reach) way = Maths.Normalize(way) * reach;
        knob.LocalPosition = new Vector3(way, 0);
        control.VirtualMoveInput(way / reach);
    }
}
