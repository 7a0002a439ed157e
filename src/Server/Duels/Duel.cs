using DefProto;
using DuelState = DefProto.SCDuelStatePush.Types.DuelState;

namespace Server;

/// <summary>A duel between two players, from the moment when both have agreed to it.</summary>
internal sealed class Duel(long id, Scene scene, Player first, Player second)
{
    public long Id => id;

    public Scene Scene => scene;

    public Duellist First { get; } = new(first);

    public Duellist Second { get; } = new(second);

    public IEnumerable<Duellist> Duellists => [First, Second];

    public Vector3 Middle => ((Vector3)First.Place + Second.Place) / 2;

    public bool HasBegun { get; set; }

    /// <summary>The number of the current round. Timers that were started for an earlier round do nothing.</summary>
    public int Round { get; set; }

    /// <summary>When the players' clients finish showing the latest round.</summary>
    public DateTimeOffset RoundShownAt { get; set; }

    /// <summary>When the duel ends at the latest, as Unix time in milliseconds.</summary>
    public long EndTime { get; set; }

    public Duellist? FindDuellist(Player player) => First.Player == player ? First : Second.Player == player ? Second : null;

    public Duellist GetOpponent(Duellist duellist) => duellist == First ? Second : First;

    public SCDuelStatePush CreatePush(DuelState state, int maxCoins, SCDuelStatePush.Types.Result? result = null) => new()
    {
        GameId = id,
        State = state,
        Players = { Duellists.ToDictionary(one => one.Player.Uid, one => one.ToMessage()) },
        Result = result,
        EndTimestamp = EndTime,
        MaxCoin = maxCoins,
    };
}
