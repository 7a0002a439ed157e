using DefProto;

namespace Client;

/// <summary>The wishing tree: whoever walks up to it reads the wishes, and couples add theirs.</summary>
public sealed partial class SceneParkController
{
    private const float WishEndPause = 0.1f;
    private const int WishEndTime = 8000;

    private double LastPlayWishingEndEffectTime = double.NegativeInfinity;

    public SceneObject? WishingTreeGO => World.Current.Find("world/env/RomanticPark/Facilities/WishingTree");

    /// <summary>Where a tap on the tree leads the player.</summary>
    public Collider? WishingTreeCanReachCollider => WishingTreeGO?.Find("CanReachCollider")?.Get<Collider>();

    /// <summary>What is seen when a wish has come to the tree. It stands where wishes fly to.</summary>
    private static SceneObject? WishingEffectPrefab => World.Current.Find("world/env/RomanticPark/Effects/Wishblast");

    [Zone("WishingTreeCollider")]
    public void OpenWishingTreeView(SelfPlayer selfPlayer, Collider collider)
    {
        selfPlayer.StepAwayFrom(collider.Transform.Position);
        if (!selfPlayer.CheckSelfCanInteractable()) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIWishingTree, window =>
        {
            GameManager.Instance.Hold(window);
            EndWhenInvited(window, FacilityType.TbecomeCouple);
        });
    }

    /// <summary>Two have wished: everybody sees their wishes fly.</summary>
    public void OnFinishWishing(Event.Types.WishTreeParam? param)
    {
        if (param is null || WishingTreeGO is not { } tree || WishingEffectPrefab is not { } target) return;
        foreach (var uid in param.CpUids) GameManager.Instance.GetPlayer(uid)?.PlayTakeWishingEffect(tree, target.Transform.Position);
    }

    /// <summary>A wish has come to the tree. Two that come together light it up once.</summary>
    public void PlayWashingFinishEffect(Vector3 position)
    {
        var now = World.Current.Time.Now;
        if (now - LastPlayWishingEndEffectTime <= WishEndPause || WishingEffectPrefab is not { } template) return;
        LastPlayWishingEndEffectTime = now;
        var effect = template.CopyTo(template.Parent);
        effect.IsActive = true;
        effect.DestroyAfter(WishEndTime);
    }

    private void OnTakeWishingStart() => UIManager.Instance.OpenPopWindow(UIDef.UITakeWishing);
}
