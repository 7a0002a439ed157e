namespace Server;

/// <summary>Decides whether players are offered gifts for each other after a round. No gifts are offered for residents.</summary>
internal static class RoundGifts
{
    /// <summary>Returns whether there is another human player to whom a player could give something.</summary>
    public static bool HasGiftRecipient(IEnumerable<Player> players, long giverUid) =>
        players.Any(mate => mate is not Resident && mate.Uid != giverUid);
}
