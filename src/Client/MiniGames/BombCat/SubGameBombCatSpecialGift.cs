/*
 * Offers the local player's one special gift to the online players. The chosen receiver is kept in
 * the game object on closing and passed back to Show on the next opening, so the selection carries
 * over. A push with the Settle phase closes the window.
 */
using DefProto;

namespace Client;

/// <summary>The window in which a player buys their special gift for another player during a round of Bomb Cat.</summary>
public sealed class SubGameBombCatSpecialGift : SubGameBombCatGiftWindow
{
    private protected override string PurchaseSource => "BombCatSpecialGift";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (Game is { } game && game.GetPlayerInfo(DataManager.Instance.uid)?.SpecialGift is { } offer)
        {
            Show(game.GetOnLinePlayerList, [offer], game.SpecialGiftReceiver);
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_UI_POP, ("ui_name", "bomb_cat_condition_gift"), ("param1", offer.Id),
                ("param2", FormTeamDataManager.Instance.GameUid));
        }
        EventDispatcher.Instance.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatInfoPush, CloseWhenRoundEnds);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        // Closing with nobody selected leaves the remembered receiver as it was.
        if (ChosenReceiver != 0) Game?.SpecialGiftReceiver = ChosenReceiver;
    }

    private void CloseWhenRoundEnds(SCBombCatInfoPush push)
    {
        if (push.Phase == DefProto.BombCat.Types.Phase.Settle) Close();
    }
}
