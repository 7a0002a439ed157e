/*
 * Supplies the match-three specifics for the gift window: labels, the events for showing and
 * closing, and the conversion of the window's argument. The window is opened with an Arg, which
 * ReadOffer turns into the Offer that the base class SubGameGiftOffer works with.
 */
using DefProto;
using PlayerInfo = DefProto.MatchThree.Types.Player;

namespace Client;

/// <summary>Offers the player a gift for their partner or opponent after a match-three game.</summary>
public sealed class UISubGameEliminateGift : SubGameGiftOffer
{
    private protected override string Source => "UISubGameEliminateGift";

    private protected override string ReportName => "match_end_gift";

    /// <summary>
    /// UISubGameEliminateGiftMask names this same event, so the two must change together.
    /// </summary>
    private protected override string ShowEvent => EventType.SubGameEliminateGiftShowGift;

    private protected override string CloseEvent => EventType.SubGameEliminateGiftClose;

    private protected override string OpenSource => "SubGameEliminateGift_Open";

    private protected override bool ShouldShowSpecialOfferText(GiftGoods gift) => gift.IsSpecial;

    /// <summary>
    /// An argument that isn't an Arg, including null, gives no offer. An Arg without playerInfo
    /// still gives one, with a null receiver.
    /// </summary>
    private protected override Offer? ReadOffer(object? arg) => arg is Arg opened
        ? new Offer(
            opened.giftInfo, opened.playerInfo is { } player ? new Receiver(player.Uid, player.NickName, player.PhotoUrl) : null,
            opened.onCloseCallback)
        : null;

    public sealed record Arg
    {
        public PlayerInfo? playerInfo { get; init; }

        public GiftGoods? giftInfo { get; init; }

        public Action? onCloseCallback { get; init; }
    }
}
