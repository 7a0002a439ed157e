namespace Server;

/// <summary>Base class for mini-games in which the players can vote for a rematch after each round.</summary>
public abstract class RematchRoom : GameRoom
{
    private const string TooFew = "人不够了，先回到大厅";

    /// <summary>How long players may take to vote on a rematch after the first human player has agreed.</summary>
    private static readonly TimeSpan VoteTime = TimeSpan.FromMinutes(1);

    private readonly HashSet<long> agreed = [];
    private ServerClock.Timer? deadline;
    private ServerClock.Timer? nextCheck;
    private bool isSettled;

    /// <summary>Whether enough players are left for another round.</summary>
    protected virtual bool HasEnoughPlayers => true;

    /// <summary>
    /// Counts a player's vote on a rematch. A single vote against it takes all players back to the lobby. Returns false if the player can't
    /// vote at the moment.
    /// </summary>
    internal bool TryVoteOnRematch(Player player, bool wantsRematch)
    {
        if (!isSettled || !Players.Contains(player)) return false;
        if (!wantsRematch)
        {
            ReturnToLobby($"{player.Name}想休息一下", except: player);
            return true;
        }
        agreed.Add(player.Uid);
        // Only a human player's vote starts the countdown, so that a single player among residents can read the result in peace.
        if (player is not Resident) deadline ??= RunAfter(VoteTime, () => ReturnToLobby("等太久了，先回到大厅", isOverdue: true));
        Lobby.MarkAsReady(player);
        PushVotes(agreed);
        Server.Get<LobbyInvitations>().ExpirePostponedInvitations(player);
        StartRematchIfAllAgree();
        return true;
    }

    /// <summary>Starts the next round, and sends its state to all players.</summary>
    protected abstract void BeginRound();

    /// <summary>
    /// Sends the votes for a rematch to the clients. Games don't need this if their clients read the votes from the lobby's state.
    /// </summary>
    protected virtual void PushVotes(IEnumerable<long> players) { }

    protected override void ShowResults(IEnumerable<GameResult> results)
    {
        base.ShowResults(results);
        isSettled = true;
        // Residents take a few seconds to agree to a rematch.
        foreach (var resident in Players.OfType<Resident>().ToList())
            RunAfter(TimeSpan.FromSeconds(5 + Random.Next(3)), () => AgreeToRematch(resident));
    }

    private void AgreeToRematch(Resident resident)
    {
        if (HasEnoughPlayers) TryVoteOnRematch(resident, wantsRematch: true);
    }

    /// <summary>Called when a player leaves after a round. The others may have been waiting only for this player's vote.</summary>
    protected void OnPlayerLeftAfterRound()
    {
        // Only ranked matches are played in pairs. They never have a rematch, so end the game at once.
        if (Lobby.Game.IsPlayedInPairs) End();
        else StartRematchIfAllAgree();
    }

    private void StartRematchIfAllAgree()
    {
        var humanPlayers = HumanPlayers.ToList();
        var undecided = humanPlayers.Count(player => !agreed.Contains(player.Uid));
        // Wait for the remaining votes. If there are too few players for a rematch, one vote is enough to return to the lobby.
        if (undecided == humanPlayers.Count || (undecided > 0 && HasEnoughPlayers)) return;
        if (humanPlayers.Exists(Server.Get<LobbyInvitations>().HasPendingInvitation)
            || (humanPlayers is [var last] && Server.Get<LobbyInvitations>().HasPostponedInvitation(last)))
        {
            // Some players may still accept an invitation to another lobby. Show the others that they aren't ready.
            Lobby.PushState();
            nextCheck ??= RunAfter(TimeSpan.FromSeconds(1), () =>
            {
                nextCheck = null;
                StartRematchIfAllAgree();
            });
            return;
        }
        if (!HasEnoughPlayers)
        {
            ReturnToLobby(TooFew);
            return;
        }
        if (TryReturnForSpectator()) return;
        if (Server.Get<Lobbies>().FindLoneFriend(Lobby) is { } late)
        {
            ReturnToLobby($"{late.Name}也想玩，先回到大厅");
            Server.Get<Lobbies>().MoveToLobby(late, Server.Get<Lobbies>().Find(late)!, Lobby);
            return;
        }
        if (Server.Get<Lobbies>().FindFriendToWatch(Lobby) is not null)
        {
            End();
            return;
        }
        isSettled = false;
        deadline?.Stop();
        deadline = null;
        agreed.Clear();
        PrepareNextRound();
        BeginRound();
    }
}
