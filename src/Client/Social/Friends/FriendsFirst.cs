namespace Client;

public static class FriendsFirst
{
    /// <summary>The order of all lists of players: friends, then other players, and those who live here last.</summary>
    /// <param name="uidOf">Who an entry stands for.</param>
    public static IOrderedEnumerable<T> OrderByFriends<T>(this IEnumerable<T> players, Func<T, long> uidOf) =>
        players.OrderByDescending(player => SocialSessionDataManager.Instance.IsFriend(uidOf(player))).ThenBy(uidOf);
}
