using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Runs the game of a contest from its start to the result.</summary>
public sealed partial class Contests
{
    private static readonly TimeSpan ResultTime = TimeSpan.FromSeconds(12);
    private static readonly TimeSpan MaxOvertime = TimeSpan.FromSeconds(30);

    /// <summary>When each team member was last seen in the woods or at the stage, by uid.</summary>
    private readonly Dictionary<long, DateTimeOffset> lastSeenTimes = [];

    /// <summary>
    /// Removes the teams that are too small, and starts the game. If fewer than two teams are left, everyone waits for more players.
    /// </summary>
    private void BeginGame()
    {
        RemoveAbsentMembers();
        while (TryAddResidentToTeam()) { }
        MergeSmallTeams();
        if (!CanBegin)
        {
            EnterPhase(Phase.Ready);
            return;
        }
        RemoveTeams(team => team.Players.Count < MinTeamSize);
        lastSeenTimes.Clear();
        (timeWithoutGame, residentHostsUntil) = (default, default);
        rules!.PrepareTeams(FindOrOpenScene("main"), teams.Values);
        rankedTeams = [.. teams.Values.OrderBy(_ => Server.Random.Next())];
        PushTeams(teams.Values);
        EnterPhase(Phase.Gaming);
        foreach (var player in Visitors) NotifyPlayerWithoutTeam(player);
    }

    /// <summary>Tells a player without a team that a game is in progress, and that they can join the next one.</summary>
    private void NotifyPlayerWithoutTeam(Player player)
    {
        if (phase is not (Phase.End or Phase.Ready or Phase.Start) && FindTeam(player) is null && player != host)
            Notices.ShowToast(player, $"{rules!.Name}正在进行，下一轮就能加入啦");
    }

    private void UpdateGame()
    {
        foreach (var (team, mate) in GetAllMembers().ToArray())
        {
            if (IsContestScene(Server.Get<PlayerInteractions>().FindPlayerOrResident(mate.PlayerId)?.Scene))
                lastSeenTimes[mate.PlayerId] = Server.Clock.Now;
            else if (Server.Clock.Now - lastSeenTimes.GetValueOrDefault(mate.PlayerId, phaseStart) > MaxAbsence)
                rules!.OnMemberAway(team, mate);
            if (Server.Get<Residents>().Find(mate.PlayerId) is not { IsOccupied: false } resident) continue;
            Server.Get<Residents>().DelayNextDecision(resident);
            rules!.PlayForTeam(resident, team, mate);
        }
        rankedTeams = [.. rules!.RankTeams(rankedTeams)];
    }

    private void FinishGame()
    {
        rules!.AddFinalPoints(teams.Values);
        var relationships = Server.Get<Relationships>();
        foreach (var player in Contestants)
        {
            // Teammates become better friends, unless one of them has recently kicked the other from a lobby.
            foreach (var mate in Contestants.Where(
                mate => mate != player && FindTeam(player) is var (team, _) && FindTeam(mate)?.Team == team))
                if (!relationships.AreKeptApart(player, mate))
                    relationships.StrengthenRelationship(player.Uid, mate.Uid, Relationship.Played);
        }
        PushTeams(teams.Values);
        rankedTeams = [.. rules.RankTeams(rankedTeams)];
        result = new GameResultData
        {
            Teams = { rankedTeams },
            WinnerId = rankedTeams[0].Id,
            DefeatId = rankedTeams[^1].Id,
            ChannelId = Guid.NewGuid().ToString("N"),
            ShowStartTime = (Server.Clock.Now + ResultTime).ToUnixTimeMilliseconds(),
            ServerCurTime = Server.Clock.Milliseconds,
        };
        EnterPhase(Phase.Result);
    }

    private bool IsGameOver(long now) => rules!.CanEndEarly(teams.Values)
        || (now >= start!.EndTime && !(rules.NeedsOvertime(teams.Values) && now < start.EndTime + MaxOvertime.TotalMilliseconds));
}
