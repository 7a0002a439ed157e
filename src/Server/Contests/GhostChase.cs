using DefProto;
using ContestTeam = DefProto.Team;
using Kind = DefProto.TeamMateGhostData.Types.Kind;

namespace Server;

/// <summary>
/// Two camps on the haunted ground. Every team begins with one ghost, who catches people of the other camp; whoever is
/// caught haunts along. Who has come through counts for their team at the end.
/// </summary>
public sealed class GhostChase(ParkServer server) : ContestRules(server)
{
    private const int PointsForCatch = 2;
    private const int PointsForSurvivor = 1;
    private const float Reach = 4;
    private const float ArmLength = 1.8f;
    private const float Fear = 14;
    private const float Field = 46;

    public override Game.Types.Type Type => Game.Types.Type.Ghost;

    public override string Name => "鬼抓人";

    public override string Way => "被鬼抓到就会变成鬼，快跑！";

    public override void Begin(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        var isRed = true;
        foreach (var team in teams)
        {
            team.GhostData = new TeamGhostData { Camp = isRed ? GhostGameCamp.Red : GhostGameCamp.Blue, HumanCnt = team.Players.Count - 1 };
            isRed = !isRed;
            // Those who live here know how to haunt.
            var ghost = team.Players.FirstOrDefault(mate => woods.Find(mate.PlayerId) is Resident)
                ?? team.Players[Server.Random.Next(team.Players.Count)];
            foreach (var mate in team.Players) mate.GhostData = new TeamMateGhostData { Kind = mate == ghost ? Kind.Ghost : Kind.Human };
        }
    }

    /// <summary>The camp that has caught everybody first has won.</summary>
    public override bool IsDecided(IReadOnlyCollection<ContestTeam> teams) =>
        teams.GroupBy(team => team.GhostData.Camp).Any(camp => camp.All(team => team.GhostData.HumanCnt == 0));

    public override bool IsUndecided(IReadOnlyCollection<ContestTeam> teams)
    {
        var best = teams.Select(team => team.GhostData!.Points + PointsForSurvivor * team.GhostData.HumanCnt)
            .OrderDescending()
            .Take(2)
            .ToList();
        return best is [var first, var second] && first == second;
    }

    /// <summary>Nobody can catch them: they don't come through, and the others needn't look for them in vain.</summary>
    public override void Miss(ContestTeam team, TeamMate mate)
    {
        if (mate.GhostData.Kind != Kind.Human) return;
        Haunt(team, mate);
        Server.Get<Contests>().PushTeams([team]);
    }

    public override void End(IReadOnlyCollection<ContestTeam> teams)
    {
        foreach (var team in teams)
        {
            team.GhostData.Points += PointsForSurvivor * team.GhostData.HumanCnt;
            foreach (var mate in team.Players)
                if (mate.GhostData.Kind == Kind.Human) mate.GhostData.Points += PointsForSurvivor;
        }
    }

    public override IEnumerable<ContestTeam> Rank(IEnumerable<ContestTeam> teams) => teams.OrderByDescending(team => team.GhostData.Points);

    /// <summary>Somebody has grabbed somebody: a ghost takes people of the other camp along.</summary>
    internal void Catch(Player player, Player? target)
    {
        var contests = Server.Get<Contests>();
        if (!IsOn
            || target is null
            || contests.FindTeam(player) is not var (team, mate)
            || contests.FindTeam(target) is not var (other, caught))
            return;
        if (mate.GhostData?.Kind != Kind.Ghost || caught.GhostData?.Kind != Kind.Human || team.GhostData.Camp == other.GhostData.Camp)
            return;
        if (Vector3.Distance(player.Position, target.Position) > Reach) return;
        Haunt(other, caught);
        mate.GhostData.Captures++;
        team.GhostData.Captures++;
        mate.GhostData.Points += PointsForCatch;
        team.GhostData.Points += PointsForCatch;
        contests.PushTeams([team, other]);
    }

    public override void Play(Resident resident, ContestTeam team, TeamMate mate)
    {
        var isGhost = mate.GhostData?.Kind == Kind.Ghost;
        var others = Others(resident, team, isGhost ? Kind.Human : Kind.Ghost);
        var nearest = others.MinBy(other => Vector3.Distance(other.Position, resident.Position));
        if (isGhost && nearest is not null) Chase(resident, nearest);
        else if (nearest is not null && Vector3.Distance(nearest.Position, resident.Position) < Fear) Flee(resident, nearest.Position);
        else if (resident.Goal is null) Walk(resident, Woods.Around(Server.Random, Woods.Haunt, Field), 2);
    }

    public override Vector3 StartOf(ContestTeam team) => team.GhostData.Camp == GhostGameCamp.Red ? Woods.RedCamp : Woods.BlueCamp;

    private static void Haunt(ContestTeam team, TeamMate mate)
    {
        mate.GhostData.Kind = Kind.Ghost;
        team.GhostData.HumanCnt--;
    }

    /// <summary>The people, or the ghosts, of the other camp.</summary>
    private IEnumerable<Player> Others(Resident resident, ContestTeam team, Kind kind) =>
        from other in Server.Get<Contests>().Teams
        where other.GhostData?.Camp != team.GhostData?.Camp
        from mate in other.Players
        where mate.GhostData?.Kind == kind
        let player = resident.Scene?.Find(mate.PlayerId)
        where player is not null
        select player;

    private void Chase(Resident resident, Player prey)
    {
        if (Rests(resident)) return;
        if (Vector3.Distance(resident.Position, prey.Position) > ArmLength)
        {
            // A living player runs faster than that.
            Walk(resident, Woods.Before(prey.Position, resident.Position, ArmLength / 2), 3.9f);
            return;
        }
        Server.Get<PlayerInteractions>().Grab(resident, resident.Scene!, new CSScenePlayerCatch { TargetPlayerId = prey.Uid });
        Rest(resident, 3);
    }

    private void Flee(Resident resident, Vector3 ghost)
    {
        var away = resident.Position - ghost;
        var goal = resident.Position + (away.Length() > 0.1f ? Vector3.Normalize(away) : Vector3.UnitX) * 8;
        // Nobody leaves the ground: at its edge they run along it.
        var out_ = goal - Woods.Haunt;
        if (out_.Length() > Field) goal = Woods.Haunt + Vector3.Normalize(out_ + new Vector3(out_.Z, 0, -out_.X) * 0.5f) * Field;
        // Two who flee from the same ghost end at different places.
        Walk(resident, resident.Scene!.FindStandingPlace(goal, resident), 3.5f);
    }
}
