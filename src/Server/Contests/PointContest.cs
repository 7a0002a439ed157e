/*
 * Keeps each team's total and each member's own score in their star-light data, which PrepareTeams
 * must create before GivePoint or RankTeams uses it.
 */
using DefProto;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>A contest in which teams collect points one by one. The team with the most points wins.</summary>
public abstract class PointContest(ParkServer server) : ContestRules(server)
{
    public override void PrepareTeams(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        foreach (var team in teams)
        {
            // Fresh objects also reset the scores to zero.
            team.StarLightData = new TeamStarLightData();
            foreach (var mate in team.Players) mate.StarLightData = new TeamMateStarLightData();
        }
    }

    /// <summary>
    /// The sort is stable, so tied teams keep their incoming order.
    /// </summary>
    public override IEnumerable<ContestTeam> RankTeams(IEnumerable<ContestTeam> teams) =>
        teams.OrderByDescending(team => team.StarLightData.Points);

    private protected void GivePoint(ContestTeam team, TeamMate member)
    {
        team.StarLightData.Points++;
        member.StarLightData.Points++;
        // Pushed after both increments, so the message carries the new scores.
        Server.Get<Contests>().PushTeams([team]);
    }
}
