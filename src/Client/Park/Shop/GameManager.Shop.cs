using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>Tells the player that someone has given them an avatar. If the player is busy, the message waits.</summary>
    [SceneEvent(Kind.Avatar)]
    private void OnAvatarReceived(DefProto.Event happening)
    {
        if (happening.Item is not { } goods || happening.TargetUid != DataManager.Instance.uid || happening.FromUid == happening.TargetUid)
            return;
        var args = new GoodsReceivedController.ArgsObject
        {
            fromUID = happening.FromUid,
            goodsID = goods.TypeId,
            count = goods.Amount,
            fromName = GetPlayer(happening.FromUid)?.playerData.nick_name,
        };
        AskWhenFree(args, () => UIManager.Instance.ShowSubPopWindow(UIDef.UIGoodsReceived, args: args), isNews: true);
    }
}
