using DefProto;

namespace Client;

/// <summary>
/// A gift box beside a billiards player's portrait, earned by several successful shots in a row. Its owner can buy the gift for another
/// player.
/// </summary>
public sealed class BilliardGiftBox : Component, IPointerClick
{
    public Animator boxAnimator;
    public Animator shakeAnimator;

    /// <summary>How long a new box takes to fly into position and shrink to its normal size, in seconds.</summary>
    public float animDuration = 4;
    public float startScale = 2;

    private readonly List<long> ownerUids = [];
    private SCBilliardsGiftInfoPush? giftInfo;
    private Vector2 startPos;
    private float shakeTimer;
    private float animTimer;
    private bool isAnim;

    [NotASetting]
    public long ownerUid { get; private set; }

    [NotASetting]
    public bool opened { get; private set; }

    public int giftType => giftInfo?.GiftType ?? 0;

    private UIRect Rect => Get<UIRect>()!;

    public void SetBoxInfo(SCBilliardsGiftInfoPush push)
    {
        giftInfo = push;
        ownerUid = push.PlayerUid;
        if (push.Gift is { IsSent: true }) Open();
        else if (World.Find("BoxGiftStartPos")?.Get<UIRect>() is { } start && Rect.Parent is { } parent)
        {
            startPos = parent.FromSurface(start.ToSurface(default));
            (animTimer, isAnim) = (0, true);
            Fly();
        }
    }

    public void AddRemainUid(long giverUid)
    {
        if (!ownerUids.Contains(giverUid)) ownerUids.Add(giverUid);
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (opened || isAnim || giftInfo is null || ownerUid != DataManager.Instance.uid) return;
        var target = BilliardOffers.FindGiftReceiverUid();
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>()?.GetPlayerInfo(target) is null) return;
        UIManager.Instance.OpenPopWindow(UIDef.BilliardGiftBoxPop, args: new UIBilliardGiftBoxPop.Arg(target, giftInfo));
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<Event>(EventType.OnFennikGiftEvent, OpenWhenGiftIsGiven);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (isAnim)
        {
            animTimer += World.Time.UnscaledDelta;
            Fly();
            return;
        }
        shakeTimer -= World.Time.Delta;
        if (shakeTimer >= 0 || opened) return;
        shakeAnimator.SetTrigger("Shake");
        shakeTimer = World.Random.Next(6, 10);
    }

    private void Fly()
    {
        var share = Math.Clamp(animTimer / animDuration, 0, 1);
        Rect.Offset = startPos * (1 - share);
        Transform.LocalScale = Vector3.One * float.Lerp(startScale, 1, share);
        isAnim = share < 1;
    }

    private void Open()
    {
        opened = true;
        boxAnimator.SetBool("Open", true);
    }

    /// <summary>Opens the box once the local player, or everyone who earned the box, has given its gift.</summary>
    private void OpenWhenGiftIsGiven(Event giftEvent)
    {
        if (giftEvent.TypeId != Event.Types.EventType.FennikGift
            || !ownerUids.Remove(giftEvent.FromUid)
            || giftEvent.Item?.TypeId != giftInfo?.Gift?.GiftId)
            return;
        if (ownerUids.Count == 0 || giftEvent.FromUid == DataManager.Instance.uid) Open();
    }
}
