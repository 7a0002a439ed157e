using DefProto;
using Tables;
using PlayerColor = DefProto.MatchThree.Types.PlayerColor;
using State = DefProto.MatchThree.Types.State;

namespace Server;

/// <summary>Ranks the players after a round of match-three, and lets them buy gifts for each other.</summary>
public sealed partial class MatchThreeRoom
{
    private const int PlainGift = 1;
    private const int SpecialGift = 2;
    private const int HugeGift = 3;

    /// <summary>Statistics that decide which gift a player is offered, by uid.</summary>
    private readonly Dictionary<long, (float Hardest, int Specials)> playerStats = [];

    private void UpdateStats(long uid, float moveDamage, bool isSpecial)
    {
        var (hardest, specials) = playerStats.GetValueOrDefault(uid);
        playerStats[uid] = (Math.Max(hardest, moveDamage), specials + (isSpecial ? 1 : 0));
    }

    private void EndRound(PlayerColor winningColor)
    {
        moveTimer?.Stop();
        currentMove = null;
        info.State = State.SSettle;
        info.WinTeamColor = winningColor;
        Server.Get<MatchThreeGame>().Strengths.UpdateRatings(Players, player => info.Players[player.Uid].Color == winningColor);
        // Players who have left come last, whatever their score is.
        var ranking = info.Players.Values
            .OrderByDescending(player => Players.Any(here => here.Uid == player.Uid))
            .ThenByDescending(player => player.Score)
            .ThenBy(player => player.Color != winningColor)
            .ToList();
        info.PlayerScoreRank.Add(ranking.Select(player => player.Uid));
        foreach (var player in ranking) player.Gift = ChooseGiftOffer(player.Uid);
        Push("room.matchthree.info_push", info);
        ShowResults(ranking.Select(player => new GameResult(player.Uid, Rank: player.Color == winningColor ? 1 : 2, Score: player.Score)));
    }

    /// <summary>Returns the player's team, or both players in a game of one against one.</summary>
    protected override IEnumerable<Player> FindGiftRecipients(long playerUid) =>
        info.Players.Count > 2 ? Players.Where(other => info.Players[other.Uid].Color == info.Players[playerUid].Color) : Players;

    /// <summary>Chooses a gift that the player can buy for someone else in the game. Better players are offered better gifts.</summary>
    private GiftGoods? ChooseGiftOffer(long uid)
    {
        var (hardest, specials) = playerStats.GetValueOrDefault(uid);
        var kind = hardest >= Rules.HugeDamageGiftDamage ? HugeGift : specials >= Rules.SpecialEliminateGiftTimes ? SpecialGift : PlainGift;
        var row = Server.Tables.Get<TableMatchThree_Gift>()?.Rows.Where(row => row.GiftType == kind).MinBy(row => row.Priority);
        return row is null ? null : CreateThankYouOffer(uid, row.GiftID, row.Discount, isSpecial: kind != PlainGift);
    }
}
