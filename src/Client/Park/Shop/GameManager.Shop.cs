using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>Tells the player that someone has given them an avatar. If the player is busy, the message waits.</summary>
    [SceneEvent(Kind.Avatar)]
    private void OnAvatarReceived(DefProto.Event sceneEvent)
    {
        if (sceneEvent.Item is not { } goods || sceneEvent.TargetUid != DataManager.Instance.uid
            || sceneEvent.FromUid == sceneEvent.TargetUid)
            return;
        var args = new GoodsReceivedController.ArgsObject
        {
            fromUID = sceneEvent.FromUid,
            goodsID = goods.TypeId,
            count = goods.Amount,
            fromName = GetPlayer(sceneEvent.FromUid)?.playerData.nick_name,
        };
        AskWhenFree(args, () => UIManager.Instance.ShowSubPopWindow(UIDef.UIGoodsReceived, args: args), isNews: true);
    }
}
