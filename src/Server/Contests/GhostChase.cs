using DefProto;
using ContestTeam = DefProto.Team;
using Kind = DefProto.TeamMateGhostData.Types.Kind;

namespace Server;

/// <summary>A contest in which ghosts catch players and turn them into ghosts. Teams earn points for catches and survivors.</summary>
public sealed class GhostChase(ParkServer server) : ContestRules(server)
{
    private const int PointsForCatch = 2;
    private const int PointsForSurvivor = 1;
    private const float CatchRange = 4;
    private const float ArmLength = 1.8f;
    private const float FleeRange = 14;
    private const float GroundRadius = 46;

    public override Game.Types.Type Type => Game.Types.Type.Ghost;

    public override string Name => "鬼抓人";

    public override string Instructions => "被鬼抓到就会变成鬼，快跑！";

    public override void PrepareTeams(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        var isRed = true;
        foreach (var team in teams)
        {
            team.GhostData = new TeamGhostData { Camp = isRed ? GhostGameCamp.Red : GhostGameCamp.Blue, HumanCnt = team.Players.Count - 1 };
            isRed = !isRed;
            // Choose a resident as the first ghost if possible, because residents know how to play one.
            var ghost = team.Players.FirstOrDefault(mate => woods.Find(mate.PlayerId) is Resident)
                ?? team.Players[Server.Random.Next(team.Players.Count)];
            foreach (var mate in team.Players) mate.GhostData = new TeamMateGhostData { Kind = mate == ghost ? Kind.Ghost : Kind.Human };
        }
    }

    /// <summary>The game ends early if everyone on one side has become a ghost.</summary>
    public override bool CanEndEarly(IReadOnlyCollection<ContestTeam> teams) =>
        teams.GroupBy(team => team.GhostData.Camp).Any(camp => camp.All(team => team.GhostData.HumanCnt == 0));

    public override bool NeedsOvertime(IReadOnlyCollection<ContestTeam> teams)
    {
        var best = teams.Select(team => team.GhostData!.Points + PointsForSurvivor * team.GhostData.HumanCnt)
            .OrderDescending()
            .Take(2)
            .ToList();
        return best is [var first, var second] && first == second;
    }

    /// <summary>Turns a team member who is away into a ghost. Otherwise, they would count as a survivor.</summary>
    public override void OnMemberAway(ContestTeam team, TeamMate mate)
    {
        if (mate.GhostData.Kind != Kind.Human) return;
        TurnIntoGhost(team, mate);
        Server.Get<Contests>().PushTeams([team]);
    }

    public override void AddFinalPoints(IReadOnlyCollection<ContestTeam> teams)
    {
        foreach (var team in teams)
        {
            team.GhostData.Points += PointsForSurvivor * team.GhostData.HumanCnt;
            foreach (var mate in team.Players)
                if (mate.GhostData.Kind == Kind.Human) mate.GhostData.Points += PointsForSurvivor;
        }
    }

    public override IEnumerable<ContestTeam> RankTeams(IEnumerable<ContestTeam> teams) =>
        teams.OrderByDescending(team => team.GhostData.Points);

    /// <summary>Returns whether two players are both in the game.</summary>
    internal bool IsPlayedBy(Player first, Player second) =>
        IsBeingPlayed && new[] { first, second }.All(player => Server.Get<Contests>().FindTeam(player) is not null);

    /// <summary>Turns a player into a ghost if a ghost from the other side has grabbed them.</summary>
    internal void CatchPlayer(Player catcher, Player? target)
    {
        var contests = Server.Get<Contests>();
        if (!IsBeingPlayed
            || target is null
            || contests.FindTeam(catcher) is not var (team, mate)
            || contests.FindTeam(target) is not var (targetTeam, targetMate))
            return;
        if (mate.GhostData?.Kind != Kind.Ghost || targetMate.GhostData?.Kind != Kind.Human
            || team.GhostData.Camp == targetTeam.GhostData.Camp)
            return;
        if (Vector3.Distance(catcher.Position, target.Position) > CatchRange) return;
        TurnIntoGhost(targetTeam, targetMate);
        mate.GhostData.Captures++;
        team.GhostData.Captures++;
        mate.GhostData.Points += PointsForCatch;
        team.GhostData.Points += PointsForCatch;
        contests.PushTeams([team, targetTeam]);
    }

    public override void PlayForTeam(Resident resident, ContestTeam team, TeamMate mate)
    {
        var isGhost = mate.GhostData?.Kind == Kind.Ghost;
        var others = FindOpponents(resident, team, isGhost ? Kind.Human : Kind.Ghost);
        var nearest = others.MinBy(other => Vector3.Distance(other.Position, resident.Position));
        if (isGhost && nearest is not null) ChasePlayer(resident, nearest);
        else if (nearest is not null && Vector3.Distance(nearest.Position, resident.Position) < FleeRange)
            FleeFromGhost(resident, nearest.Position);
        else if (resident.Goal is null)
            MakeResidentWalk(resident, Woods.PickPositionNear(Server.Random, Woods.HauntedGround, GroundRadius), 2);
    }

    public override Vector3 GetStartPosition(ContestTeam team) => team.GhostData.Camp == GhostGameCamp.Red ? Woods.RedCamp : Woods.BlueCamp;

    private static void TurnIntoGhost(ContestTeam team, TeamMate member)
    {
        member.GhostData.Kind = Kind.Ghost;
        team.GhostData.HumanCnt--;
    }

    /// <summary>Returns either the ghosts or the humans on the other side.</summary>
    private IEnumerable<Player> FindOpponents(Resident resident, ContestTeam team, Kind kind) =>
        from other in Server.Get<Contests>().Teams
        where other.GhostData?.Camp != team.GhostData?.Camp
        from mate in other.Players
        where mate.GhostData?.Kind == kind
        let player = resident.Scene?.Find(mate.PlayerId)
        where player is not null
        select player;

    private void ChasePlayer(Resident resident, Player prey)
    {
        if (IsPaused(resident)) return;
        if (Vector3.Distance(resident.Position, prey.Position) > ArmLength)
        {
            // Ghosts played by residents are slower than players, so that players can escape.
            MakeResidentWalk(resident, Woods.GetApproachPosition(prey.Position, resident.Position, ArmLength / 2), 3.9f);
            return;
        }
        Server.Get<PlayerInteractions>().GrabPlayer(resident, resident.Scene!, new CSScenePlayerCatch { TargetPlayerId = prey.Uid });
        PausePlayer(resident, 3);
    }

    private void FleeFromGhost(Resident resident, Vector3 ghostPosition)
    {
        var away = resident.Position - ghostPosition;
        var goal = resident.Position + (away.Length() > 0.1f ? Vector3.Normalize(away) : Vector3.UnitX) * 8;
        // At the edge of the ghosts' area, flee along the edge.
        var offset = goal - Woods.HauntedGround;
        if (offset.Length() > GroundRadius)
            goal = Woods.HauntedGround + Vector3.Normalize(offset + new Vector3(offset.Z, 0, -offset.X) * 0.5f) * GroundRadius;
        // Choose a free position, because several residents may flee from the same ghost.
        MakeResidentWalk(resident, resident.Scene!.FindStandingPlace(goal, resident), 3.5f);
    }
}
