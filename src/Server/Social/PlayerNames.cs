namespace Server;

/// <summary>Keeps players from taking the names of others who are or were here, and of their friends.</summary>
public sealed class PlayerNames(ParkServer server) : Feature(server)
{
    /// <summary>How long a name stays taken after its player was last here.</summary>
    private static readonly TimeSpan KeepingTime = TimeSpan.FromHours(1);

    /// <summary>Names in the form in which they are compared, and until when they are taken. The keys are the players' uids.</summary>
    private readonly Dictionary<long, (string Name, DateTimeOffset End)> names = [];

    /// <summary>The uids of the players with each name, so that a name can be found quickly in a crowd.</summary>
    private readonly Dictionary<string, HashSet<long>> uidsByName = [];

    public override void OnLogin(Player player)
    {
        Keep(player.Uid, player.Name);
        KeepNamesOfFriends(player.Uid);
    }

    public override void OnLogout(Player player) => Keep(player.Uid, player.Name);

    /// <summary>Keeps others from taking the names of a player's friends before they arrive.</summary>
    internal void KeepNamesOfFriends(long playerUid)
    {
        foreach (var (uid, contact) in Server.Get<Friends>().LoadContacts(playerUid))
            if (contact.IsFriend && !ResidentFriends.IsResident(uid)) Keep(uid);
    }

    internal void Keep(long uid)
    {
        if (Server.Accounts.FindAccount(uid) is { } account) Keep(uid, account.User.NickName);
    }

    internal void Keep(long uid, string name)
    {
        Forget(uid);
        var comparableName = TextFilter.NormalizeForComparison(name);
        names[uid] = (comparableName, Server.Clock.Now + KeepingTime);
        if (!uidsByName.TryGetValue(comparableName, out var uids)) uidsByName[comparableName] = uids = [];
        uids.Add(uid);
    }

    /// <param name="exceptUid">The player who wants the name. Their current name doesn't count as taken.</param>
    internal bool IsTaken(string name, long exceptUid)
    {
        var wanted = TextFilter.NormalizeForComparison(name);
        if (Server.Get<ParkOwner>().Account is { } owner && owner.Uid != exceptUid
            && TextFilter.NormalizeForComparison(owner.User.NickName) == wanted)
            return true;
        foreach (var uid in uidsByName.GetValueOrDefault(wanted) ?? [])
        {
            // Players who aren't let in can't take a name from someone who already has it.
            if (uid == exceptUid || (Server.Get<Admission>().IsWaiting(uid) && HasName(exceptUid, wanted))) continue;
            if (names[uid].End > Server.Clock.Now || Server.Find(uid) is not null) return true;
            if (HasFriendHere(uid))
            {
                // Remember this for a while, because long lists of friends would slow down the server each time.
                Keep(uid, name);
                return true;
            }
            Forget(uid);
        }
        return false;
    }

    /// <summary>
    /// Returns whether a name belongs to a player who is here, or to a friend of the owner. Other absent players don't count, because
    /// guests could otherwise hide all residents.
    /// </summary>
    internal bool IsUsedHere(string name) => (uidsByName.GetValueOrDefault(TextFilter.NormalizeForComparison(name)) ?? []).Any(
        uid => Server.Find(uid) is not null
            || (!Server.Get<Admission>().GetBannedUids().Contains(uid) && Server.Get<Admission>().IsTrusted(uid)));

    private bool HasName(long uid, string comparableName) => Server.Accounts.FindAccount(uid) is { } account
        && TextFilter.NormalizeForComparison(account.User.NickName) == comparableName;

    private bool HasFriendHere(long uid) =>
        Server.Get<Friends>().LoadContacts(uid).Any(entry => entry.Value.IsFriend && Server.Find(entry.Key) is not null);

    private void Forget(long uid)
    {
        if (!names.Remove(uid, out var kept)) return;
        uidsByName[kept.Name].Remove(uid);
        if (uidsByName[kept.Name].Count == 0) uidsByName.Remove(kept.Name);
    }
}
