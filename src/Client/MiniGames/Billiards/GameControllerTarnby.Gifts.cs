using DefProto;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Client;

/// <summary>Shows gift boxes beside the portraits of billiards players who have several successful shots in a row.</summary>
public sealed partial class GameControllerTarnby
{
    private const string Boxes = "Assets/Art_MiniGame/Content/Billiard/Gift/Prefabs/";

    public SceneObject LeftGiftBoxRoot;
    public SceneObject RightGiftBoxRoot;

    /// <summary>Holds the gift boxes of the left team in matches of two against two.</summary>
    public SceneObject LeftGiftBoxRoot1;
    public SceneObject RightGiftBoxRoot1;

    private BilliardGiftBox? LeftGiftBox;
    private BilliardGiftBox? RightGiftBox;

    public void DestroyAllGiftBox()
    {
        foreach (var root in new[] { LeftGiftBoxRoot, RightGiftBoxRoot, LeftGiftBoxRoot1, RightGiftBoxRoot1 })
            foreach (var box in root.Children.ToList()) box.Destroy();
        LeftGiftBox = RightGiftBox = null;
    }

    private static string? GetGiftBoxPath(int giftType) => (GiftType)giftType switch
    {
        GiftType.TripleHit => Boxes + "GiftBoxTriple.prefab",
        GiftType.PentaHit => Boxes + "GiftBoxPenta.prefab",
        _ => null,
    };

    /// <summary>
    /// Returns whether the old gift box stays when a new one is earned. The player's own box has priority over a teammate's.
    /// </summary>
    private static bool ShouldKeepOldBox(BilliardGiftBox oldBox, SCBilliardsGiftInfoPush push)
    {
        var (isOwn, wasOwn) = (push.PlayerUid == OwnUid, oldBox.ownerUid == OwnUid);
        return isOwn == wasOwn ? !oldBox.opened && oldBox.giftType == push.GiftType : wasOwn;
    }

    private void ShowGiftBox(SCBilliardsGiftInfoPush push)
    {
        if (Game is not { IsGameRunning: true } game
            || push.Gift is not { AvailableTimes: > 0 } gift
            || gift.IsSent && push.PlayerUid != OwnUid)
            return;
        if (game.LeftTeam?.IsMember(push.PlayerUid) == true)
            Show(ref LeftGiftBox, game.IsMatch2V2() ? LeftGiftBoxRoot1 : LeftGiftBoxRoot, push);
        else if (game.RightTeam?.IsMember(push.PlayerUid) == true)
            Show(ref RightGiftBox, game.IsMatch2V2() ? RightGiftBoxRoot1 : RightGiftBoxRoot, push);
    }

    private static void Show(ref BilliardGiftBox? box, SceneObject boxHolder, SCBilliardsGiftInfoPush push)
    {
        if (box is { IsAlive: true } && !ShouldKeepOldBox(box, push))
        {
            box.Object.Destroy();
            box = null;
        }
        if (box is not { IsAlive: true })
        {
            if (GetGiftBoxPath(push.GiftType) is not { } path || ResourceManager.Instance.LoadSceneObject(path) is not { } newBox) return;
            newBox.SetParent(boxHolder);
            box = newBox.Get<BilliardGiftBox>();
            box?.SetBoxInfo(push);
        }
        box?.AddRemainUid(push.PlayerUid);
    }
}
