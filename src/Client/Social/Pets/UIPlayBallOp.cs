using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>Lets the player throw a ball for the dog, by dragging the ball and releasing it.</summary>
public sealed class UIPlayBallOp : UITopWindow
{
    private const float GrabRadius = 100;
    private const float Reach = 150;
    private const float MaxSwipeAngle = 80;
    private const float MaxThrowAngle = 50;
    private const float MinThrowDistance = 2.2f;
    private const float MaxThrowDistance = 3.5f;

    public SceneObject BallGo;

    private Vector3 originWorldPos;
    private Vector2 originScreenPos;
    private Vector2 startTouchPos;
    private bool isTouching;

    /// <summary>Returns where the ball lands. Returns null if the swipe was too short, or zero if it went in the wrong direction.</summary>
    /// <param name="strength">How far the ball flies, from 0 for the shortest throw to 1 for the longest.</param>
    public static Vector3? GetLandingPoint(Vector2 swipe, float strength)
    {
        if (swipe.Length() <= Reach) return null;
        var angle = MathF.Abs(MathF.Atan2(swipe.X, swipe.Y)) * Angle.ToDegrees;
        if (angle > MaxSwipeAngle) return Vector3.Zero;
        var yaw = Math.Min(angle, MaxThrowAngle) * (swipe.X < 0 ? -1 : 1);
        return Vector3.Transform(Vector3.UnitZ, Angle.YawToRotation(yaw)) * Maths.Lerp(MinThrowDistance, MaxThrowDistance, strength);
    }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        BallGo.IsActive = true;
        isTouching = false;
    }

    public override void Close()
    {
        base.Close();
        OnClosed();
        Release();
    }

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
        EventDispatcher.Instance.AddListener<SubModelType>(EventType.PetSubModelChange, OnDogActivityChanged);
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (World.Input.Touches is not [var touch, ..]) return;
        if (touch.Phase == TouchPhase.Began)
        {
            // Read the ball's position when the player touches it, because the layout isn't final when the window opens.
            originWorldPos = BallGo.Transform.Position;
            originScreenPos = World.Ui.ToSurface(originWorldPos);
            startTouchPos = touch.Position;
            isTouching = Vector2.Distance(touch.Position, originScreenPos) < GrabRadius;
        }
        else if (!isTouching)
        {
            return;
        }
        else if (touch.Phase == TouchPhase.Ended)
        {
            Throw(touch.Position - startTouchPos);
        }
        else
        {
            var way = touch.Position - originScreenPos;
            UIUtils.MoveToUiPosition(BallGo, World.Ui.ToWorld(originScreenPos + Maths.Normalize(way) * Math.Min(way.Length(), Reach)));
        }
    }

    private void OnExitScene(SceneType nextScene) => Close();

    /// <summary>Closes the window when the ball game ends, for example because the player hasn't thrown the ball in time.</summary>
    private void OnDogActivityChanged(SubModelType newActivity)
    {
        if (newActivity != SubModelType.SmtPlayBall) Close();
    }

    private void Throw(Vector2 swipe)
    {
        isTouching = false;
        if (GetLandingPoint(swipe, World.Random.NextSingle()) is not { } landing || landing == Vector3.Zero)
        {
            if (swipe.Length() > Reach) Util.ShowFlyText("请向外抛出");
            UIUtils.MoveToUiPosition(BallGo, originWorldPos);
            return;
        }
        GameService.Instance.CSPetHousePlayBall(landing, error: (_, _) => Util.ShowFlyText("扔球失败，请再次尝试"));
        BallGo.IsActive = false;
        Close();
    }
}
