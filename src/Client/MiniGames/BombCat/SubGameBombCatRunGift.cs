/*
 * Offers the local player's gifts for a single receiver, the player passed as the argument. Show
 * selects that receiver by itself, as the only row, if they're online. The window closes when a
 * push reports the Settle phase, and OnFrame checks whether the receiver has left.
 */
using DefProto;

namespace Client;

/// <summary>The window in which a player buys something to throw at another player during a round of Bomb Cat.</summary>
public sealed class SubGameBombCatRunGift : SubGameBombCatGiftWindow
{
    private long target;

    private protected override string PurchaseSource => "BombCatRunGift";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (arg is DefProto.BombCat.Types.Player player)
        {
            target = player.Uid;
            // Without a game or an entry for the local player, the offers are empty rather than
            // null.
            Show([player], Game?.GetPlayerInfo(DataManager.Instance.uid)?.Gifts ?? []);
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_UI_POP, ("ui_name", "bomb_cat_interactive_gift"), ("param1", target),
                ("param2", FormTeamDataManager.Instance.GameUid));
        }
        EventDispatcher.Instance.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatInfoPush, CloseWhenRoundEnds);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        SubGameGifts.CloseIfReceiverLeft(target, this);
    }

    private void CloseWhenRoundEnds(SCBombCatInfoPush push)
    {
        if (push.Phase == DefProto.BombCat.Types.Phase.Settle) Close();
    }
}
