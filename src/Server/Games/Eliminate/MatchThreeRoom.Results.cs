using DefProto;
using Tables;
using PlayerColor = DefProto.MatchThree.Types.PlayerColor;
using State = DefProto.MatchThree.Types.State;

namespace Server;

/// <summary>The end of a game, and the gifts that go with it.</summary>
public sealed partial class MatchThreeRoom
{
    private const int PlainGift = 1;
    private const int SpecialGift = 2;
    private const int HugeGift = 3;

    /// <summary>Each player's hardest move, and how many special pieces they have made.</summary>
    private readonly Dictionary<long, (float Hardest, int Specials)> damage = [];

    private void Remember(long uid, float hit, bool isSpecial)
    {
        var (hardest, specials) = damage.GetValueOrDefault(uid);
        damage[uid] = (Math.Max(hardest, hit), specials + (isSpecial ? 1 : 0));
    }

    private void Decide(PlayerColor winner)
    {
        stepTimer?.Stop();
        move = null;
        info.State = State.SSettle;
        info.WinTeamColor = winner;
        Server.Get<MatchThreeGame>().Strengths.Learn(Players, player => info.Players[player.Uid].Color == winner);
        // Nobody who has left stands before those who stayed.
        var ranking = info.Players.Values
            .OrderByDescending(player => Players.Any(here => here.Uid == player.Uid))
            .ThenByDescending(player => player.Score)
            .ThenBy(player => player.Color != winner)
            .ToList();
        info.PlayerScoreRank.Add(ranking.Select(player => player.Uid));
        foreach (var player in ranking) player.Gift = OfferTo(player.Uid);
        Push("room.matchthree.info_push", info);
        Settle(ranking.Select(player => new GameResult(player.Uid, Rank: player.Color == winner ? 1 : 2, Score: player.Score)));
    }

    /// <summary>Alone against each other, the players thank their opponent.</summary>
    protected override IEnumerable<Player> MatesOf(long player) =>
        info.Players.Count > 2 ? Players.Where(other => info.Players[other.Uid].Color == info.Players[player].Color) : Players;

    /// <summary>The better somebody has played, the finer is the gift, and the more of its price is off.</summary>
    private GiftGoods? OfferTo(long uid)
    {
        var (hardest, specials) = damage.GetValueOrDefault(uid);
        var kind = hardest >= Rules.HugeDamageGiftDamage ? HugeGift : specials >= Rules.SpecialEliminateGiftTimes ? SpecialGift : PlainGift;
        var row = Server.Tables.Get<TableMatchThree_Gift>()?.Rows.Where(row => row.GiftType == kind).MinBy(row => row.Priority);
        return row is null ? null : OfferThanks(uid, row.GiftID, row.Discount, isSpecial: kind != PlainGift);
    }
}
