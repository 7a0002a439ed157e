using DefProto;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>A contest in which each deed is a point for the own team: the team with the most wins.</summary>
public abstract class PointContest(ParkServer server) : ContestRules(server)
{
    public override void Begin(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        foreach (var team in teams)
        {
            team.StarLightData = new TeamStarLightData();
            foreach (var mate in team.Players) mate.StarLightData = new TeamMateStarLightData();
        }
    }

    public override IEnumerable<ContestTeam> Rank(IEnumerable<ContestTeam> teams) =>
        teams.OrderByDescending(team => team.StarLightData.Points);

    /// <summary>A point for a player, and for their team.</summary>
    private protected void Score(ContestTeam team, TeamMate mate)
    {
        team.StarLightData.Points++;
        mate.StarLightData.Points++;
        Server.Get<Contests>().PushTeams([team]);
    }
}
