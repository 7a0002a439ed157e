/*
 * Adapts the arena's gift data to the shared gift window in SubGameGiftOffer: the overrides supply
 * the arena's names and events, and ReadOffer turns an Arg into an Offer.
 */
using DefProto;

namespace Client;

/// <summary>Offers the player a gift for their teammate after a match in the fish arena.</summary>
public sealed class UIFishIOGift : SubGameGiftOffer
{
    private protected override string Source => "SubGameFishIOGift";

    private protected override string ReportName => "fishio_end_gift";

    private protected override string ShowEvent => EventType.FishIOShowGift;

    private protected override string CloseEvent => EventType.FishIOGiftClose;

    /// <summary>
    /// Null or an argument of another type gives no offer, but an Arg without playerInfo still
    /// gives one, with a null receiver.
    /// </summary>
    private protected override Offer? ReadOffer(object? arg) => arg is Arg opened
        ? new Offer(
            opened.giftInfo, opened.playerInfo is { } player ? new Receiver(player.Uid, player.Nickname, player.PhotoUrl) : null,
            opened.onCloseCallback)
        : null;

    public sealed record Arg
    {
        public FishIO.Types.Player? playerInfo { get; init; }

        public GiftGoods? giftInfo { get; init; }

        public Action? onCloseCallback { get; init; }
    }
}
