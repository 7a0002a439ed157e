/*
 * Turns a pointer drag into a direction for UICanvasControllerInput. Pressing and holding both go
 * through MoveKnob, which moves the knob and sends a vector no longer than 1; releasing centres
 * the knob and sends zero.
 */
namespace Client;

/// <summary>A joystick on the screen. The farther the player pushes it, the faster they walk.</summary>
public sealed class Joystick : Component, IPointerDown, IPointerHeld, IPointerUp
{
    public SceneObject knob;
    public float reach = 90;
    public UICanvasControllerInput control;

    public void OnPointerDown(PointerEvent pointer) => MoveKnob(pointer);

    public void OnPointerHeld(PointerEvent pointer) => MoveKnob(pointer);

    public void OnPointerUp(PointerEvent pointer)
    {
        knob.Transform.LocalPosition = default;
        control.VirtualMoveInput(default);
    }

    private void MoveKnob(PointerEvent pointer)
    {
        var local = Transform.ToLocal(World.Ui.ToWorld(pointer.Position));
        var offset = new Vector2(local.X, local.Y);
        // Limits the length but keeps the direction, so the knob stays within a circle.
        if (offset.Length() > reach) offset = Maths.Normalize(offset) * reach;
        knob.Transform.LocalPosition = new Vector3(offset, 0);
        // With a reach of 90, a push of 45 to the right sends (0.5, 0), and one of 180 sends (1,
        // 0).
        control.VirtualMoveInput(offset / reach);
    }
}
