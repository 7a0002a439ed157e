using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>The game itself, from the whistle to the result.</summary>
public sealed partial class Contests
{
    private static readonly TimeSpan ResultTime = TimeSpan.FromSeconds(12);
    private static readonly TimeSpan MostOvertime = TimeSpan.FromSeconds(30);

    /// <summary>When each of the teams' players was last there.</summary>
    private readonly Dictionary<long, DateTimeOffset> lastThere = [];

    /// <summary>
    /// The game begins, without the teams that have too few players. When some have left since, all teams wait for others in their
    /// place.
    /// </summary>
    private void Begin()
    {
        DropAbsent();
        while (MoveResident()) { }
        JoinSmallTeams();
        if (!CanBegin)
        {
            Enter(Phase.Ready);
            return;
        }
        DropTeams(team => team.Players.Count < FewestMates);
        lastThere.Clear();
        (idled, owedUntil) = (default, default);
        rules!.Begin(FindPlace("main"), teams.Values);
        standing = [.. teams.Values.OrderBy(_ => Server.Random.Next())];
        PushTeams(teams.Values);
        Enter(Phase.Gaming);
        foreach (var player in Visitors) TellIfLate(player);
    }

    /// <summary>Whoever watches a game without a team learns when they can play.</summary>
    private void TellIfLate(Player player)
    {
        if (phase is not (Phase.End or Phase.Ready or Phase.Start) && FindTeam(player) is null && player != host)
            Notices.ShowToast(player, $"{rules!.Name}正在进行，下一轮就能加入啦");
    }

    private void Play()
    {
        foreach (var (team, mate) in Mates().ToArray())
        {
            if (IsPlace(Server.Get<PlayerInteractions>().FindPlayerOrResident(mate.PlayerId)?.Scene))
                lastThere[mate.PlayerId] = Server.Clock.Now;
            else if (Server.Clock.Now - lastThere.GetValueOrDefault(mate.PlayerId, since) > MostAway) rules!.Miss(team, mate);
            if (Server.Get<Residents>().Find(mate.PlayerId) is not { IsOccupied: false } resident) continue;
            Server.Get<Residents>().Pause(resident);
            rules!.Play(resident, team, mate);
        }
        standing = [.. rules!.Rank(standing)];
    }

    private void Finish()
    {
        rules!.End(teams.Values);
        var relationships = Server.Get<Relationships>();
        foreach (var player in Contestants)
        {
            // Who was put beside somebody who had sent them off has not made up with them.
            foreach (var mate in Contestants.Where(
                mate => mate != player && FindTeam(player) is var (team, _) && FindTeam(mate)?.Team == team))
                if (!relationships.AreParted(player, mate)) relationships.Strengthen(player.Uid, mate.Uid, Relationship.Played);
        }
        PushTeams(teams.Values);
        standing = [.. rules.Rank(standing)];
        result = new GameResultData
        {
            Teams = { standing },
            WinnerId = standing[0].Id,
            DefeatId = standing[^1].Id,
            ChannelId = Guid.NewGuid().ToString("N"),
            ShowStartTime = (Server.Clock.Now + ResultTime).ToUnixTimeMilliseconds(),
            ServerCurTime = Server.Clock.Milliseconds,
        };
        Enter(Phase.Result);
    }

    private bool IsOver(long now) => rules!.IsDecided(teams.Values)
        || (now >= start!.EndTime && !(rules.IsUndecided(teams.Values) && now < start.EndTime + MostOvertime.TotalMilliseconds));
}
