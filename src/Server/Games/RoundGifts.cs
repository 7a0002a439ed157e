namespace Server;

/// <summary>The presents that are offered after a round: they are for friends, and nobody is asked to buy a resident something.</summary>
internal static class RoundGifts
{
    /// <summary>Whether somebody has a friend among those whom they could give something.</summary>
    public static bool AreDue(IEnumerable<Player> mates, long giver) => mates.Any(mate => mate is not Resident && mate.Uid != giver);
}
