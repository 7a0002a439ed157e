namespace Client;

/// <summary>Moves the camera between its views of the gobang board, and seats the two cats that watch the game.</summary>
public sealed partial class SubGameGobangManager
{
    private const float LeanBack = -20;
    private const float LaughTime = 10;

    /// <summary>The board's only camera. _Camera3D and _CameraGift just mark other positions for it.</summary>
    public SceneObject _Camera2D;
    public SceneObject? _Camera3D;
    public SceneObject? _CameraGift;
    public Animator? _CameraAnimator;
    public SceneObject? _WhiteCatTrans;
    public SceneObject? _GrayCatTrans;
    public SceneObject? _WhiteCatSitTrans;
    public SceneObject? _GrayCatSitTrans;

    private (Vector3 Position, Vector3 Angles) pose2D;
    private (Vector3 Position, Vector3 Angles) pose3D;
    private (Vector3 Position, Vector3 Angles) poseGift;
    private Vector3 _UpCatPos;
    private Vector3 _DownCatPos;
    private bool _IsWhiteCatUp = true;

    [NotASetting]
    public bool _Is2DView { get; private set; } = true;

    /// <summary>Whether the camera's opening animation is still playing.</summary>
    [NotASetting]
    public bool IsAnimatorPlaying { get; private set; }

    /// <summary>Seats the two cats on opposite sides of the board.</summary>
    /// <param name="isOnFarSide">Whether the white cat sits on the far side.</param>
    public void SetWhiteCatPos(bool isOnFarSide)
    {
        _IsWhiteCatUp = isOnFarSide;
        Seat(_WhiteCatTrans, isOnFarSide ? _UpCatPos : _DownCatPos, isOnFarSide);
        Seat(_GrayCatTrans, isOnFarSide ? _DownCatPos : _UpCatPos, isOnFarSide);
    }

    /// <summary>Tilts the cat on the far side of the board, so that it is visible from above.</summary>
    public void SetGobangModelAngle(float tiltAngle)
    {
        FindCat(isOnFarSide: true)?.SetParentAngle(tiltAngle);
        FindCat(isOnFarSide: false)?.SetParentAngle(0);
    }

    public void RotateCat() => FindCat(isOnFarSide: true)?.Rotate();

    public void OnEableAnimator(bool enable)
    {
        _CameraAnimator?.Enabled = enable;
        var hasEnded = IsAnimatorPlaying && !enable;
        IsAnimatorPlaying = enable;
        if (hasEnded) EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangAnimatorEnd);
    }

    /// <summary>Called when the camera's opening animation has ended.</summary>
    public void CameraMoveEnd()
    {
        IsAnimatorPlaying = false;
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangAnimatorEnd);
    }

    public void Set2DView()
    {
        _Is2DView = true;
        OnEableAnimator(false);
        Stand(pose2D);
        SetGobangModelAngle(LeanBack);
    }

    public void ChangeView()
    {
        _Is2DView = !_Is2DView;
        if (_Is2DView)
        {
            Set2DView();
            return;
        }
        OnEableAnimator(false);
        Stand(pose3D);
        SetGobangModelAngle(0);
    }

    public void SetGiftView()
    {
        OnEableAnimator(false);
        Stand(poseGift);
        _Camera2D.Get<BoardView>()?.Enabled = false;
    }

    internal void MakeCatLaugh(bool isWhiteCat) => (isWhiteCat ? _WhiteCatSitTrans : _GrayCatSitTrans)?.GetBelow<Face>()?.Laugh(LaughTime);

    private static (Vector3, Vector3) GetCameraPose(SceneObject? camera) =>
        camera is null ? default : (camera.Transform.Position, camera.Transform.Angles);

    private static void Seat(SceneObject? cat, Vector3 position, bool isOnFarSide)
    {
        if (cat is null) return;
        cat.Transform.Position = position;
        cat.Transform.LocalAngles = isOnFarSide ? Vector3.Zero : new Vector3(0, 180, 0);
    }

    private void InitializeViews()
    {
        _UpCatPos = _WhiteCatTrans?.Transform.Position ?? default;
        _DownCatPos = _GrayCatTrans?.Transform.Position ?? default;
        _Camera2D.IsActive = true;
        _Camera3D?.IsActive = false;
        _CameraGift?.IsActive = false;
        HideLinesUnderFinger();
        (pose2D, pose3D, poseGift) = (GetCameraPose(_Camera2D), GetCameraPose(_Camera3D), GetCameraPose(_CameraGift));
    }

    private void Stand((Vector3 Position, Vector3 Angles) cameraPose)
    {
        _Camera2D.Transform.Position = cameraPose.Position;
        _Camera2D.Transform.Angles = cameraPose.Angles;
        _Camera2D.Get<BoardView>()?.Enabled = true;
    }

    private SubGameGobangCat? FindCat(bool isOnFarSide) =>
        (isOnFarSide == _IsWhiteCatUp ? _WhiteCatSitTrans : _GrayCatSitTrans)?.GetBelow<SubGameGobangCat>();
}
