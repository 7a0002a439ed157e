using DefProto;

namespace Client;

/// <summary>The wishing tree in the park. Players who walk up to it can read all wishes, and couples can add their own.</summary>
public sealed partial class SceneParkController
{
    private const float WishEndPause = 0.1f;
    private const int WishEndTime = 8000;

    private double LastPlayWishingEndEffectTime = double.NegativeInfinity;

    public SceneObject? WishingTreeGO => World.Current.Find("world/env/RomanticPark/Facilities/WishingTree");

    /// <summary>The place that players walk to when they tap the wishing tree.</summary>
    public Collider? WishingTreeCanReachCollider => WishingTreeGO?.Find("CanReachCollider")?.Get<Collider>();

    /// <summary>The effect that appears where a wish reaches the tree. Wishes fly to its position.</summary>
    private static SceneObject? WishingEffectPrefab => World.Current.Find("world/env/RomanticPark/Effects/Wishblast");

    [Zone("WishingTreeCollider")]
    public void OpenWishingTreeView(SelfPlayer selfPlayer, Collider collider)
    {
        selfPlayer.StepBackFromEntrance(collider.Transform.Position);
        if (!selfPlayer.CheckSelfCanInteractable()) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIWishingTree, window =>
        {
            GameManager.Instance.BeginWindowTask(window);
            CloseWhenInvited(window, FacilityType.TbecomeCouple);
        });
    }

    /// <summary>Shows the wishes of a couple as they fly to the tree.</summary>
    public void OnFinishWishing(Event.Types.WishTreeParam? param)
    {
        if (param is null || WishingTreeGO is not { } tree || WishingEffectPrefab is not { } target) return;
        foreach (var uid in param.CpUids) GameManager.Instance.GetPlayer(uid)?.PlayTakeWishingEffect(tree, target.Transform.Position);
    }

    /// <summary>Lights up the tree when a wish reaches it. If a couple's two wishes arrive together, it lights up only once.</summary>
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
