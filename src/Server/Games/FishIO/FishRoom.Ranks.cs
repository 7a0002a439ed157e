using DefProto;
using Tables;
using RankRow = DefProto.FishIO.Types.Rank;

namespace Server;

/// <summary>Ranks the teams in the fish arena, and offers players gifts that they can buy for their teammates.</summary>
public sealed partial class FishRoom
{
    private void AddScore(ArenaFish scorer, int points)
    {
        if (!info.Players.TryGetValue(scorer.Record.PlayerId, out var player)) return;
        player.Score += points;
        RankTeams();
        PushRanks();
    }

    private void RankTeams()
    {
        var teams = info.Players.Values.GroupBy(player => player.TeamId).Select(team => new RankRow
        {
            TeamId = team.Key,
            Score = team.Sum(player => player.Score),
            PlayerIds = { team.Select(player => player.Uid) },
        }).OrderByDescending(team => team.Score).ThenBy(team => team.TeamId).ToList();
        info.Ranks.Clear();
        info.Ranks.Add(teams);
    }

    private void PushRanks() => Push("room.fishio.rank_push", new SCFishIORankPush { Ranks = { info.Ranks } });

    /// <summary>Offers each human player a gift that they can buy for their teammate. The choice depends on the player's score.</summary>
    private void OfferGiftsForTeammates()
    {
        foreach (var player in HumanPlayers)
        {
            var own = info.Players[player.Uid];
            var fitting = (Server.Tables.Get<TableFishIO_gift>()?.Rows ?? []).FindAll(
                row => row.ConditionInt32 <= own.Score && row.ConditionTime <= Rules.GameTime);
            var draw = Random.Next(Math.Max(fitting.Sum(row => row.Weight), 1));
            if (fitting.Find(row => (draw -= row.Weight) < 0) is not { } offer) continue;
            own.Gift = CreateThankYouOffer(player.Uid, offer.GiftID, offer.Discount);
        }
    }
}
