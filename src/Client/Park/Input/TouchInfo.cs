namespace Client;

/// <summary>What one finger has done since it came down.</summary>
public sealed class TouchInfo
{
    public bool isTouchDown;
    public Vector2 touchDownPos;
    public Collider? touchDownCollider;
    public Vector3 touchDownColliderPoint;

    /// <summary>The finger has left the place where it would be a tap.</summary>
    public bool touchMoved;

    /// <summary>The finger steers.</summary>
    public bool isOpMove;

    /// <summary>The finger came down in the half of the screen that turns the camera.</summary>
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
