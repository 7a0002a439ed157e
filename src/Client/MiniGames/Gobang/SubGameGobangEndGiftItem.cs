/*
 * Adds nothing to SubGameGiftItem, and serves as a gift slot in SubGameGobangEndGift.
 */
namespace Client;

public sealed class SubGameGobangEndGiftItem : SubGameGiftItem;
