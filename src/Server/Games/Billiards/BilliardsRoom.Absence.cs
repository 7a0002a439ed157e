using DefProto;
using State = DefProto.Billiards.Types.State;

namespace Server;

/// <summary>Handles players who leave a billiards match, lose the connection or come back.</summary>
public sealed partial class BilliardsRoom
{
    protected internal override bool KeepsPlaceAfterDisconnect(Player player) => HasBegun && !isOver && Players.Contains(player);

    protected internal override void OnConnectionLost(Player player)
    {
        data.Players[player.Uid].IsOnline = false;
        ContinueMatchWithout(player);
    }

    protected override void OnReturned(Player oldPlayer, Player player)
    {
        foreach (var team in teams)
            if (team.Players.IndexOf(oldPlayer) is >= 0 and var place) team.Players[place] = player;
    }

    protected override void OnLeft(Player player)
    {
        if (teams.Find(team => team.Players.Contains(player)) is not { } own) return;
        var wasLeader = own.Leader == player;
        own.Players.Remove(player);
        data.Players[player.Uid].IsOnline = false;
        // After the match, the remaining players may stay and look at the result.
        if (isOver) return;
        if (own.Players.Count == 0)
        {
            EndMatch(teams.First(team => team != own));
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
        ContinueMatchWithout(player);
    }

    /// <summary>Marks a player as online. The match doesn't wait for their client during the current shot.</summary>
    private void MarkOnline(Player player)
    {
        data.Players[player.Uid].IsOnline = true;
        playersWithBallsAtRest.Add(player.Uid);
        Push("room.billiards.online_push", new SCBilliardsOnlinePush { OnlineNewPlayerUid = player.Uid }, except: player);
    }

    private bool IsOnline(Player player) => data.Players[player.Uid].IsOnline;

    /// <summary>Returns the team member whose turn it is, or the partner if that member is offline.</summary>
    private Player FindCurrentPlayer(BilliardsTeam team) =>
        IsOnline(team.CurrentPlayer) ? team.CurrentPlayer : team.Players.Find(IsOnline) ?? team.CurrentPlayer;

    /// <summary>Continues the match after a player has left or lost the connection. A resident partner takes over for them.</summary>
    private void ContinueMatchWithout(Player absentPlayer)
    {
        if (cueHolder == absentPlayer.Uid) SetCueHolder(0);
        if (Round.State == State.Sstarting && absentPlayer.Uid == Round.CurPlayerUid && FindCurrentPlayer(CurrentTeam) is Resident next)
        {
            Round.CurPlayerUid = next.Uid;
            PlayTurn(next);
        }
        if (Round.State != State.Sshotting) return;
        StartTurnTimer(Patience, EndShot);
        if (absentPlayer.Uid != shooter || FindCurrentPlayer(CurrentTeam) is not Resident mate) return;
        shooter = mate.Uid;
        SendFrames();
    }
}
