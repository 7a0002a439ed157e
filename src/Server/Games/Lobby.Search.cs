using ModeType = DefProto.HouseGame.Types.ModeType;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Server;

/// <summary>The search for opponents.</summary>
public sealed partial class Lobby
{
    private static readonly TimeSpan SearchTime = TimeSpan.FromSeconds(5);

    private long searchBegin;

    internal bool IsAgainstOthers { get; set; }

    internal bool LooksForOthers => IsAgainstOthers || Game.IsAgainstOthers || Mode == ModeType.Mt2V2FreeMatch;

    internal void StartSearch()
    {
        var began = searchBegin = server.Clock.Milliseconds;
        Phase = Phase.Matching;
        PushState();
        server.Clock.After(SearchTime, () =>
        {
            if (Phase == Phase.Matching && searchBegin == began) Game.Match(this);
        });
    }

    /// <returns>Whether there was one.</returns>
    internal bool StopSearch()
    {
        if (Phase != Phase.Matching) return false;
        Phase = Phase.Ready;
        PushState();
        return true;
    }
}
