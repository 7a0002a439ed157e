using DefProto;
using Google.Protobuf;
using GameType = DefProto.Game.Types.Type;

namespace Server;

/// <summary>A race from the game's own lobby: who has run may run again.</summary>
public sealed class ParkourRoom : GameRoom
{
    private readonly HashSet<long> ready = [];
    private long promoter;

    /// <summary>Nobody can watch, and those who have run go when they like.</summary>
    protected override (string, IMessage)? Farewell => null;

    internal Race Race =>
        field ??= new Race(
            Server, Scene, GameType.ParkourFennikOppose,
            [.. Sides.Select(side => (side.Key + 1L, (IReadOnlyList<Player>)[.. side]))]) { Ended = OnEnded };

    internal bool Vote(Player player, bool agrees)
    {
        if (!Race.HasEnded || !Players.Contains(player)) return false;
        if (!agrees)
        {
            // Clients that close their question say no, also when nothing is asked any more.
            if (ready.Count == 0) return true;
            Tell(push => push.DisagreeUid = player.Uid);
            ready.Clear();
            return true;
        }
        if (Players.Count < Lobby.Game.Seats)
        {
            Tell(push => push.CanNot = true);
            return true;
        }
        if (ready.Count == 0)
        {
            promoter = player.Uid;
            foreach (var resident in Players.OfType<Resident>().ToList())
                After(TimeSpan.FromSeconds(1 + Random.NextDouble() * 2), () => Join(resident));
        }
        ready.Add(player.Uid);
        Tell(_ => { });
        if (Players.All(other => ready.Contains(other.Uid))) RunAgain();
        return true;
    }

    protected override void Begin()
    {
        foreach (var player in Players) Server.Get<GuideBook>().Note(player, FacilityType.Tparkour);
        Race.Begin(isAgain: false);
    }

    protected override void OnLeft(Player player)
    {
        Race.GiveUp(player);
        Race.Find(player)!.HasLeft = true;
        if (ready.Count == 0) return;
        Tell(push => push.CanNot = true);
        ready.Clear();
    }

    private void Join(Resident resident)
    {
        if (ready.Count > 0) Vote(resident, agrees: true);
    }

    private void Tell(Action<SCParkourRenewPush> what)
    {
        var push = new SCParkourRenewPush { PromoterId = promoter, ReadyUid = { ready } };
        what(push);
        Push("room.parkour.renew_push", push);
    }

    private void RunAgain()
    {
        ready.Clear();
        Again();
        Race.Begin(isAgain: true);
    }

    private void OnEnded(RaceTeam? winner) =>
        Settle(
            Race.Teams.SelectMany(team => team.Runners.Select(runner => new GameResult(runner.Player.Uid, Rank: team == winner ? 1 : 2))));
}
