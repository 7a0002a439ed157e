using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>Lets the players in a lobby search for opponents.</summary>
public sealed partial class Lobby
{
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(5);

    private long searchBegin;

    internal bool IsAgainstOthers { get; set; }

    internal bool NeedsOpponents => IsAgainstOthers || Game.AlwaysNeedsOpponents || Mode == ModeType.Mt2V2FreeMatch;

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
