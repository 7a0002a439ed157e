using Item = DefProto.FindSomething.Types.Item;

namespace Client;

/// <summary>An item in the picture of the item search. Players click on it when they have found it.</summary>
public sealed class SeekItemBtn : Component
{
    private const int ComeTime = 1000;
    private const int GoTime = 500;
    private const float Reach = 64;

    public Image m_Image;
    public MainUISeek screen;

    private Item? m_Item;
    private Animator? m_Animator;
    private bool m_IsSelfPlaying = true;
    private bool isComing;
    private float scale = 1;

    public int PicId => m_Item?.Id ?? 0;

    /// <summary>
    /// Returns a point's distance from the item's centre, as a multiple of the item's radius. Returns infinity if the item isn't visible
    /// yet.
    /// </summary>
    internal float DistanceTo(Vector2 screenPoint) =>
        isComing ? float.PositiveInfinity : Get<UIRect>()!.FromSurface(screenPoint).Length() / Reach;

    /// <summary>Shows an item in the picture.</summary>
    /// <param name="isCreateNew">Whether the item replaces one that was found. Such items appear after a moment.</param>
    public void SetData(Item item, bool isCreateNew, bool isSelfPlaying)
    {
        (m_Item, m_IsSelfPlaying, isComing) = (item, isSelfPlaying, isCreateNew);
        if (TableManager.Instance.GetFindSomethingPicByID(item.Id) is { } picture)
            Util.LoadAndSetImageSprite(m_Image, $"Assets/Art_MiniGame/Content/Seek/Image/{picture.Res}.png");
        Transform.LocalRotation = Angle.ToRotation(0, 0, item.Angle);
        if (isCreateNew) this.RunAfter(ComeTime, () =>
        {
            isComing = false;
            ResetSize();
        });
    }

    /// <summary>Sets the item's position and size in the picture.</summary>
    /// <param name="scale">The length of one server unit on the screen.</param>
    public void SetLayout(float scale, Vector2 pictureCentre)
    {
        this.scale = scale;
        if (m_Item is { Position: { } position }) Get<UIRect>()!.Offset = new Vector2(position.X, position.Y) * scale - pictureCentre;
        ResetSize();
    }

    /// <summary>Makes the item pulse, and returns its horizontal position.</summary>
    public float GetPosX()
    {
        SetAnimatorEnable(true);
        return Get<UIRect>()!.Offset.X;
    }

    public void ResetScale()
    {
        SetAnimatorEnable(false);
        ResetSize();
    }

    public void DestroySelf()
    {
        SetAnimatorEnable(true);
        m_Animator!.Play("Rotate");
        Object.DestroyAfter(GoTime);
    }

    public void OnClick() => screen.FindClickedItem(this).ReportClick();

    private void ReportClick()
    {
        if (!m_IsSelfPlaying || m_Item is not { } item) return;
        GameService.Instance.OnCSFindSomethingClick(item.Uuid, reply =>
        {
            if (!reply.Ok) MainUISeek.Track(TrackPointManager.EVENT_GAME_SEEK_ERROR, item.Id);
        });
    }

    protected override void OnCreate()
    {
        m_Animator = m_Image.Object.Get<Animator>()!;
        m_Animator.Enabled = false;
    }

    private void SetAnimatorEnable(bool isEnabled)
    {
        m_Animator!.Enabled = isEnabled;
        if (isEnabled) m_Animator.Play("Scale");
        else m_Image.Transform.LocalScale = Vector3.One;
    }

    private void ResetSize() => Transform.LocalScale = new Vector3(isComing ? 0 : (m_Item?.Scale ?? 1) * scale);
}
