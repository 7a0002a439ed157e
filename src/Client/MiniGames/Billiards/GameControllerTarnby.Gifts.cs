using DefProto;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Client;

/// <summary>The boxes that appear beside the portraits when somebody scores again and again.</summary>
public sealed partial class GameControllerTarnby
{
    private const string Boxes = "Assets/Art_MiniGame/Content/Billiard/Gift/Prefabs/";

    public SceneObject LeftGiftBoxRoot;
    public SceneObject RightGiftBoxRoot;

    /// <summary>Where the boxes stand when two play on each side.</summary>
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

    private static string? PathOf(int type) => (GiftType)type switch
    {
        GiftType.TripleHit => Boxes + "GiftBoxTriple.prefab",
        GiftType.PentaHit => Boxes + "GiftBoxPenta.prefab",
        _ => null,
    };

    /// <summary>A box that has been there stays when it holds the same, or is the player's own and the new one is not.</summary>
    private static bool Stays(BilliardGiftBox box, SCBilliardsGiftInfoPush push)
    {
        var (isOwn, wasOwn) = (push.PlayerUid == OwnUid, box.ownerUid == OwnUid);
        return isOwn == wasOwn ? !box.opened && box.giftType == push.GiftType : wasOwn;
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

    private static void Show(ref BilliardGiftBox? box, SceneObject root, SCBilliardsGiftInfoPush push)
    {
        if (box is { IsAlive: true } && !Stays(box, push))
        {
            box.Object.Destroy();
            box = null;
        }
        if (box is not { IsAlive: true })
        {
            if (PathOf(push.GiftType) is not { } path || ResourceManager.Instance.LoadSceneObject(path) is not { } made) return;
            made.SetParent(root);
            box = made.Get<BilliardGiftBox>();
            box?.SetBoxInfo(push);
        }
        box?.AddRemainUid(push.PlayerUid);
    }
}
