/*
 * Adapts the bridge race's gift data to the shared gift offer window. The opener passes an Arg,
 * and ReadOffer turns it into the goods, the receiver and the callback that the base class works
 * with.
 */
namespace Client;

/// <summary>The window after a bridge race that offers the player a gift for their teammate.</summary>
public sealed class UIBridgeRaceGiftPop : SubGameGiftOffer
{
    private protected override string Source => "SubGameBridgeRaceGift";

    private protected override string ReportName => "bridgerace_end_gift";

    private protected override string ShowEvent => EventType.BridgeRaceShowGift;

    private protected override string CloseEvent => EventType.BridgeRaceGiftClose;

    /// <summary>
    /// Returns null for any argument that isn't an Arg. A missing gift or player becomes null
    /// within the offer instead.
    /// </summary>
    private protected override Offer? ReadOffer(object? arg) => arg is Arg opened
        ? new Offer(
            ToGiftGoods(opened.giftInfo),
            opened.playerInfo is { } player ? new Receiver(player.Id, player.Nickname, player.AvatarUrl) : null,
            opened.onCloseCallback)
        : null;

    /// <summary>
    /// Narrows the message's prices and discount to int, as GiftGoods needs.
    /// </summary>
    private static DefProto.GiftGoods? ToGiftGoods(DefProto.BridgeRace.Types.Gift? gift) =>
        gift is null
            ? null
            : new()
            {
                Id = gift.GiftId, Price = (int)gift.DiscountPrice, OriginalPrice = (int)gift.OriginPrice, Discount = (int)gift.Discount
            };

    public sealed record Arg
    {
        public DefProto.BridgeRace.Types.Player? playerInfo { get; init; }

        public DefProto.BridgeRace.Types.Gift? giftInfo { get; init; }

        public Action? onCloseCallback { get; init; }
    }
}
