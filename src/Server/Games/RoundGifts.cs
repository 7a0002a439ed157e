namespace Server;

/// <summary>Decides whether a player can buy gifts for others after a round. Residents don't count as recipients.</summary>
internal static class RoundGifts
{
    /// <summary>Returns whether there is another human player who could get a gift.</summary>
    public static bool HasGiftRecipient(IEnumerable<Player> players, long giverUid) =>
        players.Any(mate => mate is not Resident && mate.Uid != giverUid);
}
