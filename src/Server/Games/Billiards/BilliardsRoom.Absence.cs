using DefProto;
using State = DefProto.Billiards.Types.State;

namespace Server;

/// <summary>Who leaves the table or comes back to it, and who plays for them.</summary>
public sealed partial class BilliardsRoom
{
    protected internal override bool WaitsFor(Player player) => HasBegun && !isOver && Players.Contains(player);

    protected internal override void Miss(Player player)
    {
        data.Players[player.Uid].IsOnline = false;
        GoOnWithout(player);
    }

    protected override void OnReturned(Player before, Player player)
    {
        foreach (var team in teams)
            if (team.Players.IndexOf(before) is >= 0 and var place) team.Players[place] = player;
    }

    protected override void OnLeft(Player player)
    {
        if (teams.Find(team => team.Players.Contains(player)) is not { } own) return;
        var wasLeader = own.Leader == player;
        own.Players.Remove(player);
        data.Players[player.Uid].IsOnline = false;
        // The others may go on looking at the result.
        if (isOver) return;
        if (own.Players.Count == 0)
        {
            Finish(teams.First(team => team != own));
            return;
        }
        if (wasLeader)
        {
            foreach (var team in teams) data.Players[team.Leader!.Uid].IsLeader = true;
            Push(
                "room.billiards.leader_push",
                new SCBilliardsLeaderChangePush
                {
                    LeaderByTeamId = { teams.ToDictionary(team => (long)team.Id, team => team.Leader!.Uid) }
                });
        }
        GoOnWithout(player);
    }

    /// <summary>A shot that runs by now is not held up by who has missed its beginning.</summary>
    private void Welcome(Player player)
    {
        data.Players[player.Uid].IsOnline = true;
        still.Add(player.Uid);
        Push("room.billiards.online_push", new SCBilliardsOnlinePush { OnlineNewPlayerUid = player.Uid }, except: player);
    }

    private bool IsThere(Player player) => data.Players[player.Uid].IsOnline;

    /// <summary>A partner plays for whoever isn't there.</summary>
    private Player MoverOf(BilliardsTeam team) => IsThere(team.Mover) ? team.Mover : team.Players.Find(IsThere) ?? team.Mover;

    /// <summary>Residents take over what a partner has left; a shot goes on in the clients that are there.</summary>
    private void GoOnWithout(Player gone)
    {
        if (holder == gone.Uid) Hold(0);
        if (Round.State == State.Sstarting && gone.Uid == Round.CurPlayerUid && MoverOf(Turn) is Resident next)
        {
            Round.CurPlayerUid = next.Uid;
            Play(next);
        }
        if (Round.State != State.Sshotting) return;
        Limit(Patience, EndShot);
        if (gone.Uid != shooter || MoverOf(Turn) is not Resident mate) return;
        shooter = mate.Uid;
        ShowShot();
    }
}
