namespace Client;

/// <summary>What one finger has done since it touched the screen.</summary>
public sealed class TouchInfo
{
    public bool isTouchDown;
    public Vector2 touchDownPos;
    public Collider? touchDownCollider;
    public Vector3 touchDownColliderPoint;

    /// <summary>Whether the finger has moved too far for a tap.</summary>
    public bool touchMoved;

    /// <summary>Whether the finger has been dragged, and now controls the player or the camera.</summary>
    public bool isOpMove;

    /// <summary>Whether dragging turns the camera. It does on one half of the screen, and everywhere with the right mouse button.</summary>
    public bool isInRotateArea;

    public void BeginTouch(Vector2 position, bool inRotateArea)
    {
        ResetInfo();
        isTouchDown = true;
        touchDownPos = position;
        isInRotateArea = inRotateArea;
    }

    public void ResetInfo()
    {
        isTouchDown = touchMoved = isOpMove = isInRotateArea = false;
        touchDownCollider = null;
    }
}
