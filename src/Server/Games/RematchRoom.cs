namespace Server;

/// <summary>A game that is played again and again: after each round all say whether they want another one.</summary>
public abstract class RematchRoom : GameRoom
{
    private const string TooFew = "人不够了，先回到大厅";

    /// <summary>Longer than anybody takes to choose a gift and what comes next: after that nobody waits any more.</summary>
    private static readonly TimeSpan VoteTime = TimeSpan.FromMinutes(1);

    private static readonly TimeSpan WayHome = TimeSpan.FromSeconds(2);

    private readonly HashSet<long> agreed = [];
    private ServerClock.Timer? deadline;
    private ServerClock.Timer? next;
    private bool isSettled;

    /// <summary>There can be another round with those who are left.</summary>
    protected virtual bool CanPlayOn => true;

    /// <summary>One who has had enough takes all of them back to the lobby.</summary>
    /// <returns>False when there is nothing to be decided.</returns>
    internal bool Vote(Player player, bool wantsMore)
    {
        if (!isSettled || !Players.Contains(player)) return false;
        if (!wantsMore)
        {
            GoHome($"{player.Name}想休息一下", except: player);
            return true;
        }
        agreed.Add(player.Uid);
        // Whoever is alone with their result may look at it as long as they like.
        if (player is not Resident) deadline ??= After(VoteTime, () => GoHome("等太久了，先回到大厅", isOverdue: true));
        Lobby.SetReady(player);
        TellAgreed(agreed);
        Server.Get<LobbyInvitations>().ExpirePostponedInvitations(player);
        GoOnWhenAllAgree();
        return true;
    }

    /// <summary>Lays out the next round, and tells everybody.</summary>
    protected abstract void BeginRound();

    /// <summary>Somebody more would play on. The lobby tells everybody; a game whose clients do something then tells them itself.</summary>
    protected virtual void TellAgreed(IEnumerable<long> players) { }

    protected override void Settle(IEnumerable<GameResult> results)
    {
        base.Settle(results);
        isSettled = true;
        // Residents think it over, and always agree: nobody has to wait for that.
        foreach (var resident in Players.OfType<Resident>().ToList())
            After(TimeSpan.FromSeconds(5 + Random.Next(3)), () => Agree(resident));
    }

    /// <summary>Ends the party; those who wanted to play on read why, once they are back in the lobby.</summary>
    private void GoHome(string why, Player? except = null, bool isOverdue = false)
    {
        var others = Players.Where(player => player is not Resident && player != except).ToList();
        // A match of pairs has no next round that anybody could have wanted.
        if (Lobby.Game.NeedsPartner) others.Clear();
        End(isOverdue);
        Server.Clock.After(WayHome, () =>
        {
            foreach (var other in others) Notices.ShowToast(other, why);
        });
    }

    private void Agree(Resident resident)
    {
        if (CanPlayOn) Vote(resident, wantsMore: true);
    }

    /// <summary>Somebody has gone after the round. The others may go on looking at its result, but nobody waits in vain.</summary>
    protected void GoOnWithoutThem()
    {
        // Two who belong together meet in their lobby, where nobody takes the other's seat.
        if (Lobby.Game.NeedsPartner) End();
        else GoOnWhenAllAgree();
    }

    private void GoOnWhenAllAgree()
    {
        var guests = Players.Where(player => player is not Resident).ToList();
        var undecided = guests.Count(guest => !agreed.Contains(guest.Uid));
        // With too few left, whoever wants more waits for nobody.
        if (undecided == guests.Count || (undecided > 0 && CanPlayOn)) return;
        if (guests.Exists(Server.Get<LobbyInvitations>().HasPendingInvitation)
            || (guests is [var last] && Server.Get<LobbyInvitations>().HasPostponedInvitation(last)))
        {
            // They may go along with a friend who has chosen another game. The others read for whom they wait. And whoever has asked that
            // friend to wait a moment begins no round among residents.
            Lobby.PushState();
            next ??= After(TimeSpan.FromSeconds(1), () =>
            {
                next = null;
                GoOnWhenAllAgree();
            });
            return;
        }
        if (!CanPlayOn)
        {
            GoHome(TooFew);
            return;
        }
        if (Lobby.ChooseSpectatorToPlay() is { } friend)
        {
            GoHome($"{friend.Name}也想玩，先回到大厅");
            // Otherwise the others could begin while the friend is on the way.
            Lobby.Sit(friend, -1);
            Lobby.PushState();
            return;
        }
        isSettled = false;
        deadline?.Stop();
        deadline = null;
        agreed.Clear();
        Again();
        BeginRound();
    }
}
