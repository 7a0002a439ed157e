namespace Client;

public static class FriendsFirst
{
    /// <summary>Sorts a list of players by uid, with friends first. Residents come last, because they have the highest uids.</summary>
    /// <param name="uidOf">Returns the uid of the player that an entry stands for.</param>
    public static IOrderedEnumerable<T> OrderByFriends<T>(this IEnumerable<T> players, Func<T, long> uidOf) =>
        players.OrderByDescending(player => SocialSessionDataManager.Instance.IsFriend(uidOf(player))).ThenBy(uidOf);
}
