using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>Lets the players in a lobby search for opponents.</summary>
public sealed partial class Lobby
{
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(5);

    /// <summary>Players who want to search for opponents before a game. Only the master's wish counts.</summary>
    private readonly HashSet<Player> playersSeekingOpponents = [];

    private long searchBegin;

    internal bool NeedsOpponents =>
        playersSeekingOpponents.Any(IsMaster) || Game.AlwaysNeedsOpponents || Mode == ModeType.Mt2V2FreeMatch;

    internal void SetSeeksOpponents(Player player, bool seeksOpponents)
    {
        if (seeksOpponents) playersSeekingOpponents.Add(player);
        else playersSeekingOpponents.Remove(player);
    }

    internal void StartOpponentSearch()
    {
        var began = searchBegin = server.Clock.Milliseconds;
        Phase = Phase.Matching;
        PushState();
        server.Clock.RunAfter(SearchTime, () =>
        {
            if (Phase == Phase.Matching && searchBegin == began) Game.StartMatch(this);
        });
    }

    /// <summary>Stops the search for opponents. Returns whether the lobby was searching.</summary>
    internal bool StopOpponentSearch()
    {
        if (Phase != Phase.Matching) return false;
        Phase = Phase.Ready;
        PushState();
        return true;
    }
}
