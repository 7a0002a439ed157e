using DefProto;
using DuelState = DefProto.SCDuelStatePush.Types.DuelState;

namespace Server;

/// <summary>A fight between two players, from the moment that both have agreed to it.</summary>
internal sealed class Duel(long id, Scene scene, Player first, Player second)
{
    public long Id => id;

    public Scene Scene => scene;

    public Duellist First { get; } = new(first);

    public Duellist Second { get; } = new(second);

    public IEnumerable<Duellist> Both => [First, Second];

    public Vector3 Middle => ((Vector3)First.Place + Second.Place) / 2;

    public bool HasBegun { get; set; }

    /// <summary>Counts the rounds, so that a clock set for one round leaves the next alone.</summary>
    public int Round { get; set; }

    /// <summary>When the players have seen the last round.</summary>
    public DateTimeOffset SeenAt { get; set; }

    /// <summary>Unix milliseconds at which time is up.</summary>
    public long End { get; set; }

    public Duellist? Find(Player player) => First.Player == player ? First : Second.Player == player ? Second : null;

    public Duellist Other(Duellist one) => one == First ? Second : First;

    public SCDuelStatePush Describe(DuelState state, int maxCoins, SCDuelStatePush.Types.Result? result = null) => new()
    {
        GameId = id,
        State = state,
        Players = { Both.ToDictionary(one => one.Player.Uid, one => one.Describe()) },
        Result = result,
        EndTimestamp = End,
        MaxCoin = maxCoins,
    };
}
