using DefProto;
using Tables;
using Reward = DefProto.Qualifying.Types.Reward;

namespace Server;

/// <summary>What a match is worth.</summary>
public sealed partial class Ranked
{
    /// <summary>Nobody plays on against those who have failed or given up.</summary>
    private void SendHome(Lobby lobby, GameRoom room, string why)
    {
        foreach (var member in lobby.Members) Notices.ShowToast(member, why + "，这局你们赢啦！");
        Server.Clock.After(LastLook, () => lobby.Close(room));
    }

    private void Decide(RankedMatch match, RankedSide winner, string? whyEarly = null)
    {
        if (match.IsDecided) return;
        match.Winner = winner;
        var push = new SCRoomQualifyingGamePush
        {
            Phase = Qualifying.Types.Phase.Settle, WinnerHouseId = winner.Uid, QualifyingIsOver = Seasons.OpenFor(winner.Pair) is null
        };
        foreach (var side in match.Sides) push.Houses[side.Uid] = Settle(match, side, side == winner);
        Tell(match, push);
        match.Against(winner).House?.Room?.Lose();
        if (whyEarly is not null && winner.House is { Room: { } room } lobby) SendHome(lobby, room, whyEarly);
    }

    private Qualifying.Types.House Settle(RankedMatch match, RankedSide side, bool isWon)
    {
        var pair = side.Pair;
        var season = Seasons.OpenFor(pair);
        var isCouple = Server.Get<Couples>().FindPartner(pair.Uids[0])?.Uid == pair.Uids[1]
            || Server.Get<Couples>().FindPartner(pair.Uids[1])?.Uid == pair.Uids[0];
        // Whoever comes to play with somebody alone is their partner.
        var isPartner = pair.Uids.Any(ResidentFriends.IsResident) || Server.Get<Friends>().AreFriends(pair.Uids[0], pair.Uids[1]);
        var result = new Qualifying.Types.House
        {
            Uid = side.Uid,
            Progress = side.Share,
            IsWin = isWon,
            IsCp = isCouple,
            IsPartner = isPartner,
            OldScore = pair.Score,
            OldRank = season?.RankOf(pair) ?? 0,
            OldDan = Seasons.DanOf(pair.Score),
        };
        if (season is not null) Seasons.Count(pair, match.Game, isWon, isCouple || isPartner);
        (result.Score, result.Rank, result.Dan) = (pair.Score, season?.RankOf(pair) ?? 0, Seasons.DanOf(pair.Score));
        result.Players.Add(People(pair));
        if (Server.Tables.Get<TableQualifying_DanRewards>()?.Find(result.Dan + 1) is { } next)
        {
            (result.NextDan, result.NextDanScore) = (next.ID, next.DanBegin);
            // Who has fallen back and comes again gets nothing twice.
            if (next.ID > pair.Rewarded)
                foreach (var uid in pair.Uids) result.NextDanReward[uid] = Describe(next);
        }
        if (side.House is { } lobby && result.Dan > Math.Max(result.OldDan, pair.Rewarded)) GiveRewards(lobby, pair, result);
        return result;
    }

    private static IEnumerable<Qualifying.Types.Player> People(RankedPair pair) =>
        pair.Uids.Select(
            (uid, index) =>
                new Qualifying.Types.Player { Uid = uid, Nickname = pair.Names[index], PhotoUrl = $"avatar:{pair.Avatars[index]}" });

    private static Reward Describe(TableQualifying_DanRewards row) => row.RewardCardAmount > 0
        ? new Reward { Card = new Qualifying.Types.CardReward { Type = row.RewardCardType, Count = row.RewardCardAmount } }
        : new Reward { Coins = (ulong)row.RewardCoins };

    private void GiveRewards(Lobby lobby, RankedPair pair, Qualifying.Types.House result)
    {
        pair.Rewarded = result.Dan;
        Seasons.Save();
        var row = Server.Tables.Get<TableQualifying_DanRewards>()!.Find(result.Dan)!;
        if (row.RewardCardAmount > 0) Server.Get<Tickets>().Add(pair, row.RewardCardType, row.RewardCardAmount);
        foreach (var player in lobby.Seats.Values.Select(seat => seat.Player))
        {
            var reward = Describe(row);
            reward.PartnerReward = Server.Get<PartnerGifts>().Offer(player, lobby, result.Dan);
            result.Reward[player.Uid] = reward;
            if (row.RewardCardAmount > 0 || player is Resident) continue;
            Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, row.RewardCoins));
            Server.Get<Wallet>().ShowInGame(player);
        }
    }
}
