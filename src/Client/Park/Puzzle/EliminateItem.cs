using Goods = DefProto.EliminateDef.Types.Goods;

namespace Client;

/// <summary>
/// An item in the matching puzzle. Players throw items from their piles to the middle, where three identical ones disappear.
/// </summary>
public sealed class EliminateItem : Component
{
    private const float m_Height = 4;
    private const float m_MoveTime = 0.4f;
    private const float m_AngleSpeed = 60;
    private const float OutlineWidth = 0.03f;
    private static readonly Layer ItemLayer = Layer.GetOrCreate("EliminateItem");
    private static readonly Layer RowLayer = Layer.GetOrCreate(EliminateRowPicture.Layer);
    private static readonly Color OutlineColor = new(20 / 255f, 1, 0);

    /// <summary>How an item rises when it disappears. X is the time and Y the distance covered, both from 0 to 1.</summary>
    public Vector2[] m_AnimationLineCurve = [];

    private Body? m_PhysicsBody;
    private Collider? m_Collider;
    private SceneObject? m_ChildObj;
    private Vector3 m_StartPos;
    private Vector3 m_DesPos;
    private Vector3 m_StartPoint;
    private Vector3 m_TargetPoint;
    private double m_RecordTime;
    private float m_Duration = 0.5f;
    private float m_TimeElapsed;
    private bool m_MoveMiddle;
    private bool m_MoveUp;
    private bool m_IsRotate;
    private Action? m_EndUpAction;

    [NotASetting]
    public Goods GoodsData { get; private set; } = new();

    [NotASetting]
    public bool IsInMiddle { get; private set; }

    public void InitChild(string path, Goods goods)
    {
        m_ChildObj = ResourceManager.Instance.LoadSceneObject(path);
        if (m_ChildObj is { } model)
        {
            model.SetParent(Object);
            model.Transform.LocalPosition = default;
            model.Transform.LocalRotation = Quaternion.Identity;
            model.SetLayerRecursively(ItemLayer);
        }
        m_PhysicsBody = Get<Body>();
        m_Collider = Object.GetBelow<Collider>();
        m_Collider?.Object.Tag = Global.TAG_PuzzleThing;
        // Turn the collider off and on again, because it connects to the item's physics body only when it is turned on.
        SetColliderState(false);
        SetColliderState(true);
        GoodsData = goods;
    }

    public void SetGoodsData(Goods goods)
    {
        GoodsData = goods;
        m_IsRotate = false;
    }

    /// <summary>Throws the item to a place in the middle.</summary>
    /// <param name="landingTime">When the item lands there, in milliseconds of server time.</param>
    public void ThrowMoveUp(Vector3 position, long landingTime)
    {
        m_Duration = (landingTime - TimeUtil.GetServerTimeStampToMilliseconds()) / 1000f;
        if (m_Duration <= 0) return;
        (m_StartPoint, m_TargetPoint, m_TimeElapsed) = (Transform.Position, position, 0);
        (m_MoveMiddle, m_MoveUp) = (true, false);
    }

    /// <summary>Lets an item that has been matched rise to the point where it disappears.</summary>
    public void SetUpEndPos(Vector3 destination, Action? onEnd)
    {
        (m_MoveMiddle, m_MoveUp, m_IsRotate) = (false, true, false);
        m_RecordTime = World.Time.Now;
        EnbaleRigibodyGravity(false);
        (m_StartPos, m_DesPos, m_EndUpAction) = (Transform.Position, destination, onEnd);
    }

    /// <summary>Puts the item in its place in the middle at once.</summary>
    public void SetMiddlePos(Vector3 position)
    {
        EnbaleRigibodyGravity(false);
        m_ChildObj?.SetLayerRecursively(RowLayer);
        (m_MoveMiddle, m_MoveUp, m_IsRotate, IsInMiddle) = (false, false, true, true);
        Transform.Position = position;
        Transform.LocalRotation = Quaternion.Identity;
        Transform.LocalScale = Vector3.One;
    }

    public void EnbaleRigibodyGravity(bool enable)
    {
        if (!enable)
        {
            m_PhysicsBody?.Destroy();
            m_PhysicsBody = null;
        }
        SetColliderState(enable);
    }

    public void SetColliderState(bool enable)
    {
        if (m_Collider.IsAlive()) m_Collider.Enabled = enable;
    }

    /// <summary>Shows or hides an outline, which marks the item that the player can pick up.</summary>
    public void ShowOutline(bool show)
    {
        foreach (var model in m_ChildObj?.GetAllBelow<Model>() ?? [])
        {
            model.Outline = show ? OutlineColor : Color.Clear;
            model.OutlineWidth = OutlineWidth;
        }
    }

    protected override void OnFrame()
    {
        if (m_IsRotate) Transform.LocalRotation = Angle.YawToRotation((float)(World.Time.Now * m_AngleSpeed % 360));
        if (m_MoveMiddle) UpdateFlight();
        if (m_MoveUp) UpdateRise();
    }

    private void UpdateFlight()
    {
        var share = Math.Min(m_TimeElapsed / m_Duration, 1);
        var arc = 2 * share - 1;
        Transform.Position = Vector3.Lerp(m_StartPoint, m_TargetPoint, share) + new Vector3(0, (1 - arc * arc) * m_Height, 0);
        m_TimeElapsed += World.Time.Delta;
        m_MoveMiddle = share < 1;
    }

    private void UpdateRise()
    {
        Transform.Position = m_StartPos + (m_DesPos - m_StartPos) * GetRiseProgress(World.Time.GetSecondsSince(m_RecordTime) / m_MoveTime);
        if (Vector3.Distance(Transform.Position, m_DesPos) > 0.01f) return;
        Transform.LocalRotation = Quaternion.Identity;
        m_MoveUp = false;
        m_EndUpAction?.Invoke();
    }

    private float GetRiseProgress(float timeShare)
    {
        if (timeShare >= 1) return 1;
        for (var i = 1; i < m_AnimationLineCurve.Length; i++)
        {
            var (from, to) = (m_AnimationLineCurve[i - 1], m_AnimationLineCurve[i]);
            if (timeShare <= to.X) return Maths.Lerp(from.Y, to.Y, Maths.InverseLerp(from.X, to.X, timeShare));
        }
        return timeShare;
    }
}
