using DefProto;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>One kind of hosted contest: what counts in it, and how residents play it. <see cref="Contests"/> does the rest.</summary>
public abstract class ContestRules : Feature
{
    private protected static readonly Refusal NotPlaying = new("OBE-110", "the player does not take part");

    private readonly Dictionary<long, DateTimeOffset> pauses = [];

    private protected ContestRules(ParkServer server) : base(server) => server.Get<Contests>().Add(this);

    public abstract Game.Types.Type Type { get; }

    public abstract string Name { get; }

    /// <summary>How it is played, in a host's few words.</summary>
    public abstract string Way { get; }

    public virtual TimeSpan Length => TimeSpan.FromMinutes(2);

    /// <summary>The game need not go on to its end.</summary>
    public virtual bool IsDecided(IReadOnlyCollection<ContestTeam> teams) => false;

    /// <summary>The game can't end like this: it goes on for a while.</summary>
    public virtual bool IsUndecided(IReadOnlyCollection<ContestTeam> teams) => false;

    /// <summary>Adds what players have to know before it begins.</summary>
    public virtual void Prepare(GameReadyData ready) { }

    /// <summary>The teams begin with nothing.</summary>
    public abstract void Begin(Scene woods, IReadOnlyCollection<ContestTeam> teams);

    /// <summary>Somebody has been away for a while, and their team plays on.</summary>
    public virtual void Miss(ContestTeam team, TeamMate mate) { }

    /// <summary>Counts what is only known at the end.</summary>
    public virtual void End(IReadOnlyCollection<ContestTeam> teams) { }

    /// <summary>The best team first; equal ones stay in the order that they come in.</summary>
    public abstract IEnumerable<ContestTeam> Rank(IEnumerable<ContestTeam> teams);

    /// <summary>Where a team begins.</summary>
    public virtual Vector3 StartOf(ContestTeam team) => default;

    /// <summary>What a resident does next for their team.</summary>
    public abstract void Play(Resident resident, ContestTeam team, TeamMate mate);

    public override void OnLogout(Player player) => pauses.Remove(player.Uid);

    /// <summary>Whether this kind is being played now.</summary>
    private protected bool IsOn => Server.Get<Contests>().Playing == this;

    private protected bool Rests(Player player) => Server.Clock.Now < pauses.GetValueOrDefault(player.Uid);

    private protected void Rest(Player player, double seconds) => pauses[player.Uid] = Server.Clock.Now + TimeSpan.FromSeconds(seconds);

    private protected void Walk(Resident resident, Vector3 goal, float speed) => Server.Get<Residents>().WalkTo(resident, goal, speed);
}
