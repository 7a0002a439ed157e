using DefProto;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>The rules of one type of contest in the woods, and how residents play it.</summary>
public abstract class ContestRules : Feature
{
    private protected static readonly Refusal NotPlaying = new("OBE-110", "the player does not take part");

    private readonly Dictionary<long, DateTimeOffset> pauses = [];

    private protected ContestRules(ParkServer server) : base(server) => server.Get<Contests>().AddContest(this);

    public abstract Game.Types.Type Type { get; }

    public abstract string Name { get; }

    /// <summary>A short explanation of the rules, which a resident says in the chat.</summary>
    public abstract string Instructions { get; }

    public virtual TimeSpan Length => TimeSpan.FromMinutes(2);

    /// <summary>Returns whether the game can end early because the winner is certain.</summary>
    public virtual bool CanEndEarly(IReadOnlyCollection<ContestTeam> teams) => false;

    /// <summary>Returns whether the game needs overtime because no team has won yet.</summary>
    public virtual bool NeedsOvertime(IReadOnlyCollection<ContestTeam> teams) => false;

    /// <summary>Adds data that clients need before this type of contest begins.</summary>
    public virtual void AddReadyData(GameReadyData ready) { }

    /// <summary>Prepares the teams for a new game. All scores start at zero.</summary>
    public abstract void PrepareTeams(Scene woods, IReadOnlyCollection<ContestTeam> teams);

    /// <summary>Handles a team member who has been away for a while. Their team plays on without them.</summary>
    public virtual void OnMemberAway(ContestTeam team, TeamMate mate) { }

    /// <summary>Adds points that are only known when the game is over.</summary>
    public virtual void AddFinalPoints(IReadOnlyCollection<ContestTeam> teams) { }

    /// <summary>Returns the teams from best to worst. Teams with equal scores keep their order.</summary>
    public abstract IEnumerable<ContestTeam> RankTeams(IEnumerable<ContestTeam> teams);

    /// <summary>Returns where the residents of a team stand when the game begins.</summary>
    public virtual Vector3 GetStartPosition(ContestTeam team) => default;

    /// <summary>Makes a resident's next move for their team.</summary>
    /// <param name="mate">The resident's own entry in the team.</param>
    public abstract void PlayForTeam(Resident resident, ContestTeam team, TeamMate mate);

    public override void OnLogout(Player player) => pauses.Remove(player.Uid);

    private protected bool IsBeingPlayed => Server.Get<Contests>().Playing == this;

    private protected bool IsPaused(Player player) => Server.Clock.Now < pauses.GetValueOrDefault(player.Uid);

    private protected void PausePlayer(Player player, double seconds) =>
        pauses[player.Uid] = Server.Clock.Now + TimeSpan.FromSeconds(seconds);

    private protected void MakeResidentWalk(Resident resident, Vector3 goal, float speed) =>
        Server.Get<Residents>().WalkTo(resident, goal, speed);
}
