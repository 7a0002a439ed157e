/*
 * Runs a race for the players of a lobby and lets the same players repeat it. One Race object
 * serves the whole room: Begin starts its first round, and the race calls OnRaceEnded to show the
 * results. Only then do votes count; they collect in agreedPlayers until everyone has agreed, and
 * StartRematch restarts the same Race.
 */
using DefProto;
using Google.Protobuf;
using GameType = DefProto.Game.Types.Type;

namespace Server;

/// <summary>A parkour race that was started from the game's lobby. Afterwards, its runners can vote for a rematch.</summary>
public sealed class ParkourRoom : GameRoom
{
    /// <summary>
    /// Uids of those who agreed. An empty set means that no vote is open.
    /// </summary>
    private readonly HashSet<long> agreedPlayers = [];
    private long initiator;

    /// <summary>Null, because the runners' clients return to the lobby without a message.</summary>
    protected override (string, IMessage)? ReturnToLobbyPush => null;

    /// <summary>
    /// Team ids are the side's key plus 1, because the race's end message uses 0 for no winner.
    /// </summary>
    internal Race Race =>
        field ??= new Race(
            Server, Scene, GameType.ParkourFennikOppose,
            [.. Sides.Select(side => (side.Key + 1L, (IReadOnlyList<Player>)[.. side]))]) { Ended = OnRaceEnded };

    /// <summary>
    /// Returns false only before the race has ended or for outsiders; a refused or impossible
    /// rematch still returns true.
    /// </summary>
    internal bool TryVoteOnRematch(Player player, bool agrees)
    {
        if (!Race.HasEnded || !Players.Contains(player)) return false;
        if (!agrees)
        {
            // Ignore a refusal if no vote is open. Clients also send one when a player closes the window of an old vote.
            if (agreedPlayers.Count == 0) return true;
            // Push before clearing, because the message lists the votes collected so far.
            PushVotes(push => push.DisagreeUid = player.Uid);
            agreedPlayers.Clear();
            return true;
        }
        var late = Server.Get<Lobbies>().FindLoneFriend(Lobby);
        if (late is not null || Players.Count < Lobby.Game.Seats)
        {
            if (late is not null) foreach (var other in Players) Notices.ShowToast(other, $"{late.Name}也想玩，先回到大厅");
            PushVotes(push => push.CanNot = true);
            return true;
        }
        if (agreedPlayers.Count == 0)
        {
            initiator = player.Uid;
            foreach (var resident in Players.OfType<Resident>().ToList())
                RunAfter(TimeSpan.FromSeconds(1 + Random.NextDouble() * 2), () => AgreeToRematch(resident));
        }
        agreedPlayers.Add(player.Uid);
        PushVotes(_ => { });
        if (Players.All(other => agreedPlayers.Contains(other.Uid))) StartRematch();
        return true;
    }

    protected override void Begin()
    {
        foreach (var player in Players) Server.Get<GuideBook>().RecordRide(player, FacilityType.Tparkour);
        Race.BeginRace(isRematch: false);
    }

    protected override void OnLeft(Player player)
    {
        // GiveUp ignores runners who have already left, so HasLeft must be set afterwards.
        Race.GiveUp(player);
        Race.FindRunner(player)!.HasLeft = true;
        if (agreedPlayers.Count == 0) return;
        PushVotes(push => push.CanNot = true);
        agreedPlayers.Clear();
    }

    private void AgreeToRematch(Resident resident)
    {
        // A refusal may have closed the vote during the resident's delay of 1 to 3 seconds.
        if (agreedPlayers.Count > 0) TryVoteOnRematch(resident, agrees: true);
    }

    private void PushVotes(Action<SCParkourRenewPush> addDetails)
    {
        var push = new SCParkourRenewPush { PromoterId = initiator, ReadyUid = { agreedPlayers } };
        addDetails(push);
        Push("room.parkour.renew_push", push);
    }

    private void StartRematch()
    {
        agreedPlayers.Clear();
        PrepareNextRound();
        Race.BeginRace(isRematch: true);
    }

    /// <summary>
    /// Without a winner, all runners get rank 2.
    /// </summary>
    private void OnRaceEnded(RaceTeam? winner) =>
        ShowResults(
            Race.Teams.SelectMany(team => team.Runners.Select(runner => new GameResult(runner.Player.Uid, Rank: team == winner ? 1 : 2))));
}
