namespace Client;

/// <summary>
/// Turns touches, the mouse and keys into the player's actions. One half of the screen moves the player, and the other half turns the
/// camera.
/// </summary>
public sealed class GameInputs : Component
{
    private const float TapRange = 200;

    /// <summary>Characters closer to the camera than this, in units, are invisible, and taps go through them.</summary>
    private const float MinVisibleDistance = 1.6f;
    private const float WheelStep = 0.8f;

    /// <summary>The state of two fingers and the right mouse button, by touch ID.</summary>
    private readonly TouchInfo[] touchInfos = [new(), new(), new()];
    private readonly List<Hit> hits = [];
    private bool isMovingByKeys;
    private bool isTyping;

    [NotASetting]
    public Vector2 look { get; private set; }

    [NotASetting]
    public int moveTouchID { get; private set; } = -1;

    [NotASetting]
    public int rotateTouchID { get; private set; } = -1;

    private static SelfPlayer? Self => GameManager.Instance.selfPlayer;

    public void MoveInput(Vector2 direction)
    {
        if (IsInPark) ParkDataManager.Instance.MoveInput();
        if (Self is { } self && (direction == default || IsEnableClick())) self.moveVector = direction;
    }

    public void LookInput(Vector2 direction)
    {
        look = direction;
        if (Self is { } self) self.lookVector = direction;
    }

    public void JumpInput(bool isPressed)
    {
        if (!IsEnableClick() || (IsInPark && !ParkDataManager.Instance.IsEnableJumpBtnClick())) return;
        if (Self is { } self && self.CanJump()) self.jumpFlag = isPressed;
    }

    public void GrabInput(bool isPressed)
    {
        if (isPressed && IsEnableClick()) Self?.Grab(0);
    }

    public void PickUpInput(bool isPressed)
    {
        if (isPressed && IsEnableClick()) Self?.PickUp();
    }

    public void ThrowInput(bool isPressed)
    {
        if (!isPressed || !IsEnableClick()) return;
        if (IsInPuzzle) EliminateDataManager.Instance.Throw();
        Self?.Throw();
    }

    public static bool IsMovementKey(Key key) =>
        key is Key.W or Key.A or Key.S or Key.D or Key.Left or Key.Right or Key.Up or Key.Down;

    /// <summary>Returns whether the player can move and act at the moment.</summary>
    public static bool IsEnableClick()
    {
        if (IsInPark) return ParkDataManager.Instance.IsEnableMoveGrabJumpBtnClick();
        if (!IsInPuzzle || EliminateDataManager.Instance.CanMove) return true;
        if (Self is { } self) self.moveVector = default;
        return false;
    }

    protected override void OnFrame()
    {
        // Ignore keys for one more frame after the player has finished typing, because the last key still belongs to the text.
        var wasTyping = isTyping;
        isTyping = World.Input.Focus is not null;
        if (!wasTyping && !isTyping)
        {
            if (!IsCovered && World.Input.WasPressed(Key.Space)) JumpInput(true);
            if (!IsCovered && World.Input.WasPressed(Key.F)) GrabOrThrow();
        }
        MoveByKeys();
        if (World.Input.Frame.Wheel is var turns && turns != 0 && !World.Input.IsOverUi)
            GameManager.Instance.mainUI?.OnCameraMove(turns * WheelStep);
        foreach (var touch in World.Input.Touches) UpdateTouch(touch, touchInfos[touch.Id]);
        if (World.Input.RightDrag is { } drag) UpdateTouch(drag, touchInfos[drag.Id]);
    }

    /// <summary>Whether a window covers the game.</summary>
    private static bool IsCovered => UIRoot.Front is not null;

    private static bool IsInPark => SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene;

    private static bool IsInPuzzle => SceneMan.Instance.GetCurrentSceneType() == SceneType.EliminateScene;

    private void GrabOrThrow()
    {
        if (!IsInPuzzle) GrabInput(true);
        else if (EliminateDataManager.Instance.IsPickUpItem()) ThrowInput(true);
        else PickUpInput(true);
    }

    private void MoveByKeys()
    {
        // Movement keys are ignored while the player types or a window is open, so a walking player stops.
        var direction = new Vector2(
            ReadAxis(Key.A, Key.D) + ReadAxis(Key.Left, Key.Right), ReadAxis(Key.S, Key.W) + ReadAxis(Key.Down, Key.Up));
        if (direction == default && !isMovingByKeys) return;
        isMovingByKeys = direction != default;
        MoveInput(Maths.Normalize(direction));

        int ReadAxis(Key negativeKey, Key positiveKey) =>
            (World.Input.IsHeldForGame(positiveKey) ? 1 : 0) - (World.Input.IsHeldForGame(negativeKey) ? 1 : 0);
    }

    private void UpdateTouch(Touch touch, TouchInfo info)
    {
        // Forget a touch if the UI has claimed it in the meantime.
        if (touch.BeganOverUi) info.ResetInfo();
        switch (touch.Phase)
        {
            case TouchPhase.Began when !touch.BeganOverUi:
                BeginTouch(touch, info);
                break;
            case TouchPhase.Moved or TouchPhase.Stationary when info.isTouchDown:
                OnTouchMoved(touch, info);
                break;
            case TouchPhase.Ended when info.isTouchDown:
                if (!info.touchMoved && touch.Id != Touch.RightButton) TouchClick(info);
                else if (info.isOpMove) ControlInputEnd(touch.Id, info.isInRotateArea);
                info.ResetInfo();
                break;
        }
    }

    private void BeginTouch(Touch touch, TouchInfo info)
    {
        var surface = World.Surface;
        var isInCameraHalf = surface is { IsPortrait: true, IsWide: false }
            ? touch.Position.Y > surface.Height / 2
            : touch.Position.X > surface.Width / 2;
        // Dragging with the right mouse button turns the camera on both halves of the screen.
        info.BeginTouch(touch.Position, isInCameraHalf || touch.Id == Touch.RightButton);
        if (touch.Id == Touch.RightButton) return;
        if (World.Visuals.MainCamera is { } camera)
        {
            var (origin, direction) = camera.GetRayThrough(touch.Position);
            World.Physics.RaycastAll(origin, direction, hits, TapRange, LayerMask.FromNames("Ignore Raycast", "Chessman").Invert());
            var sight = camera.Obstacles;
            // Taps go through the player's own character, because the player means what is behind it.
            var hit = hits.Find(hit => hit.Collider is CapsuleCharacter
                ? hit.Distance > MinVisibleDistance && hit.Object != Self?.Object
                : sight?.LetsClickThrough(hit.Object, hit.Point) != true);
            (info.touchDownCollider, info.touchDownColliderPoint) = (hit.Collider, hit.Point);
        }
        var world = GameManager.Instance;
        if (world.optPlayer is not { } shown || info.touchDownCollider?.Object != shown.Object) world.CloseOperation();
    }

    private void OnTouchMoved(Touch touch, TouchInfo info)
    {
        var offset = touch.Position - info.touchDownPos;
        var distance = offset.Length();
        info.touchMoved |= distance > Global.MAX_SCREEN_CLICK_OFFSET * Global.CanvasScale;
        if (!info.touchMoved) return;
        if (info.isInRotateArea)
        {
            info.isOpMove = true;
            ControlInput(touch.Id, offset, true);
            return;
        }
        if (!info.isOpMove && distance <= Global.OPERATION_MOVE_SCREEN_DISTANCE * Global.CanvasScale) return;
        info.isOpMove = true;
        var strength = Math.Max(distance - Global.OPERATION_MOVE_SCREEN_DISTANCE, 0);
        ControlInput(touch.Id, Maths.Normalize(offset) * strength, false);
    }

    private void ControlInput(int touchID, Vector2 direction, bool isInRotateArea)
    {
        if (isInRotateArea)
        {
            if (rotateTouchID >= 0 && rotateTouchID != touchID) return;
            rotateTouchID = touchID;
            LookInput(direction with { Y = -direction.Y });
        }
        else
        {
            if (moveTouchID >= 0 && moveTouchID != touchID) return;
            moveTouchID = touchID;
            MoveInput(direction);
        }
    }

    private void ControlInputEnd(int touchID, bool isInRotateArea)
    {
        if (isInRotateArea && rotateTouchID == touchID)
        {
            LookInput(default);
            rotateTouchID = -1;
        }
        else if (!isInRotateArea && moveTouchID == touchID)
        {
            MoveInput(default);
            moveTouchID = -1;
        }
    }

    private void TouchClick(TouchInfo info)
    {
        if (Self is { } self && info.touchDownCollider is { IsAlive: true } collider)
        {
            if (self.IsInDuel) return;
            var tag = collider.Object.Tag;
            if (self.IsInDuelPunish && tag == Global.TAG_PLAYER)
            {
                Util.ShowFlyText("变形期间不能进行互动!");
                return;
            }
            if (tag == Global.TAG_GROUND) self.GoToPosition(info.touchDownColliderPoint, null);
            else if (!GameManager.Instance.HandleClick(tag, collider.Object) && FindGround(info.touchDownColliderPoint) is { } place)
                self.GoToPosition(place, null);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.TouchClick, new Vector3(info.touchDownPos, 0));
    }

    /// <summary>Returns the ground below a point, or null if there is none. Players walk there when they tap a tree, for example.</summary>
    private Vector3? FindGround(Vector3 point)
    {
        World.Physics.RaycastAll(point, -Vector3.UnitY, hits, TapRange);
        var ground = hits.Find(hit => hit.Object.Tag == Global.TAG_GROUND);
        return ground.Collider is null ? null : ground.Point;
    }
}
