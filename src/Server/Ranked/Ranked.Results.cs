/*
 * Settles a ranked match and pays out what a pair earns by it. DecideMatch sets the winner, has
 * RecordResult enter the outcome for each side, and then sends one push with both results.
 * RecordResult calls GiveRewards when a pair climbs to a grade it hasn't been rewarded for.
 * Without an open season the score stays as it is, so no grade rises and no reward follows.
 */
using DefProto;
using Tables;
using Reward = DefProto.Qualifying.Types.Reward;

namespace Server;

/// <summary>Decides ranked matches, and gives both pairs their points and rewards.</summary>
public sealed partial class Ranked
{
    /// <summary>Tells the winning pair why the match is over, and takes them back to the lobby after a moment.</summary>
    private void EndWinnersRound(Lobby lobby, GameRoom room, string reason)
    {
        foreach (var member in lobby.Members) Notices.ShowToast(member, reason + "，这局你们赢啦！");
        // The room is captured now, so the delayed call still names this round's room if the lobby
        // has another by then.
        Server.Clock.RunAfter(EndDelay, () => lobby.EndGame(room));
    }

    private void DecideMatch(RankedMatch match, RankedSide winner, string? earlyEndReason = null)
    {
        // A second call would otherwise count the same match twice in the scores of both pairs.
        if (match.IsDecided) return;
        match.Winner = winner;
        var push = new SCRoomQualifyingGamePush
        {
            Phase = Qualifying.Types.Phase.Settle, WinnerHouseId = winner.Uid,
            QualifyingIsOver = Seasons.FindOpenSeason(winner.Pair) is null
        };
        foreach (var side in match.Sides) push.Houses[side.Uid] = RecordResult(match, side, side == winner);
        PushUpdate(match, push);
        match.GetOpponents(winner).Lobby?.Room?.OnOpponentsWon();
        if (earlyEndReason is not null && winner.Lobby is { Room: { } room } lobby) EndWinnersRound(lobby, room, earlyEndReason);
    }

    private Qualifying.Types.House RecordResult(RankedMatch match, RankedSide side, bool isWon)
    {
        var pair = side.Pair;
        var season = Seasons.FindOpenSeason(pair);
        var isCouple = Server.Get<Couples>().FindPartner(pair.Uids[0])?.Uid == pair.Uids[1]
            || Server.Get<Couples>().FindPartner(pair.Uids[1])?.Uid == pair.Uids[0];
        // Residents are treated as everyone's friends.
        var isPartner = pair.Uids.Any(ResidentFriends.IsResident) || Server.Get<Friends>().AreFriends(pair.Uids[0], pair.Uids[1]);
        // The old score, rank and grade must be read before AddResult changes the pair; the new
        // ones are filled in after it.
        var result = new Qualifying.Types.House
        {
            Uid = side.Uid,
            Progress = side.DisplayedProgress,
            IsWin = isWon,
            IsCp = isCouple,
            IsPartner = isPartner,
            OldScore = pair.Score,
            OldRank = GetRank(season, pair),
            OldDan = Seasons.GetGrade(pair.Score),
        };
        if (season is not null) Seasons.AddResult(pair, match.Game, isWon, isCouple || isPartner);
        (result.Score, result.Rank, result.Dan) = (pair.Score, GetRank(season, pair), Seasons.GetGrade(pair.Score));
        result.Players.Add(DescribePlayers(pair));
        if (Server.Tables.Get<TableQualifying_DanRewards>()?.Find(result.Dan + 1) is { } next)
        {
            (result.NextDan, result.NextDanScore) = (next.ID, next.DanBegin);
            // Each reward is given only once, even if the pair reaches the same grade again.
            if (next.ID > pair.Rewarded)
                foreach (var uid in pair.Uids) result.NextDanReward[uid] = ToMessage(next);
        }
        // The grade must have risen in this match and lie above the last one rewarded. A pair
        // rewarded for grade 4 that drops to 3 and climbs back gets nothing, as 4 > max(3, 4) is
        // false.
        if (side.Lobby is { } lobby && result.Dan > Math.Max(result.OldDan, pair.Rewarded)) GiveRewards(lobby, pair, result);
        return result;
    }

    private static IEnumerable<Qualifying.Types.Player> DescribePlayers(RankedPair pair) =>
        pair.Uids.Select(
            (uid, index) =>
                new Qualifying.Types.Player { Uid = uid, Nickname = pair.Names[index], PhotoUrl = $"avatar:{pair.Avatars[index]}" });

    /// <summary>
    /// A row pays either cards or coins, and cards win if both are set. GiveRewards tests the same
    /// amount, so change both together, or players are shown something other than what they get.
    /// </summary>
    private static Reward ToMessage(TableQualifying_DanRewards row) => row.RewardCardAmount > 0
        ? new Reward { Card = new Qualifying.Types.CardReward { Type = row.RewardCardType, Count = row.RewardCardAmount } }
        : new Reward { Coins = (ulong)row.RewardCoins };

    private void GiveRewards(Lobby lobby, RankedPair pair, Qualifying.Types.House result)
    {
        // Raised before anything is handed out, so an error further down can't get the same grade
        // paid again.
        pair.Rewarded = result.Dan;
        Seasons.SaveCurrentSeason();
        var row = Server.Tables.Get<TableQualifying_DanRewards>()!.Find(result.Dan)!;
        if (row.RewardCardAmount > 0) Server.Get<Tickets>().AddTickets(pair, row.RewardCardType, row.RewardCardAmount);
        foreach (var player in lobby.Seats.Values.Select(seat => seat.Player))
        {
            var reward = ToMessage(row);
            reward.PartnerReward = Server.Get<PartnerGifts>().OfferGiftsForTeammate(player, lobby, result.Dan);
            result.Reward[player.Uid] = reward;
            // Tickets went to the pair as a whole above, while coins are paid to each player here.
            // Residents get an entry in the result but no coins.
            if (row.RewardCardAmount > 0 || player is Resident) continue;
            Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, row.RewardCoins));
            Server.Get<Wallet>().PushBelongingsInGame(player);
        }
    }
}
