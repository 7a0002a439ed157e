using RankRow = DefProto.FishIO.Types.Rank;

namespace Client;

/// <summary>A team's row in the ranking after a match in the fish arena.</summary>
public sealed class UIFishIOSettleRankItem : Component
{
    public UIFishIOSettleRankItemPlayer[] Players;

    /// <summary>One image for each rank, starting with the first. The last image is for all lower ranks.</summary>
    public SceneObject[] RankImageArray;
    public Text RankText;
    public Text ScoreText;
    public SceneObject? SelfBgGo;

    /// <param name="rankIndex">Index of the team in the ranking. The best team has 0.</param>
    public void SetRankItem(int rankIndex, RankRow team)
    {
        RankText.Value = $"{rankIndex + 1}";
        ScoreText.Value = $"{team.Score}";
        for (var i = 0; i < RankImageArray.Length; i++)
            RankImageArray[i].IsActive = i == Math.Clamp(rankIndex, 0, RankImageArray.Length - 1);
        SelfBgGo?.IsActive = team.PlayerIds.Contains(DataManager.Instance.uid);
        var game = SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>();
        for (var i = 0; i < Math.Min(Players.Length, team.PlayerIds.Count); i++)
            if (game?.GetPlayerDataByUid(team.PlayerIds[i]) is { } player) Players[i].SetData(player.PhotoUrl, player.Nickname);
    }
}
