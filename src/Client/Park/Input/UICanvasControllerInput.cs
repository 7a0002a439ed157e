/*
 * Forwards the on-screen controls to the assigned GameInputs and switches the visibility of the
 * action buttons; while gameInputs is null, input is dropped.
 */
namespace Client;

/// <summary>The on-screen controls with which the player walks, jumps, grabs and throws.</summary>
public sealed class UICanvasControllerInput : Component
{
    public SceneObject? m_JumpObj;
    public SceneObject? m_GrabObj;
    public SceneObject? m_PickUpObj;
    public SceneObject? m_ThrowObj;

    [NotASetting]
    public GameInputs? gameInputs { get; set; }

    public void VirtualMoveInput(Vector2 direction) => gameInputs?.MoveInput(direction);

    /// <summary>
    /// Reports only the press: like the other buttons here, it never passes false on release.
    /// </summary>
    public void VirtualJumpInput() => gameInputs?.JumpInput(true);

    public void VirtualGrabInput() => gameInputs?.GrabInput(true);

    public void VirtualPickUpInput() => gameInputs?.PickUpInput(true);

    public void VirtualThrowInput() => gameInputs?.ThrowInput(true);

    /// <summary>
    /// Sets all four buttons together, so callers must pass the full state each time.
    /// </summary>
    public void SetInputBtnState(bool isJumpShow, bool isGrabShow, bool isPickUpShow, bool isThrowShow)
    {
        m_JumpObj?.SmartSetActive(isJumpShow);
        m_GrabObj?.SmartSetActive(isGrabShow);
        m_PickUpObj?.SmartSetActive(isPickUpShow);
        m_ThrowObj?.SmartSetActive(isThrowShow);
    }
}
