using RankRow = DefProto.FishIO.Types.Rank;

namespace Client;

/// <summary>A team's row in the ranking that is shown during a match in the fish arena.</summary>
public sealed class UIFishIORankItem : Component
{
    private const int NameLength = 10;

    /// <summary>One crown for each rank, starting with the first. The last crown is for all lower ranks.</summary>
    public SceneObject[] Crowns;
    public Text ScoreText;
    public Image Player1Icon;
    public Image Player2Icon;
    public Text Player1Name;
    public Text Player2Name;
    public SceneObject? SelfBgGo;

    public void SetInfo(int rank, RankRow team)
    {
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>() is not { } game) return;
        for (var i = 0; i < Crowns.Length; i++) Crowns[i].IsActive = i + 1 == Math.Clamp(rank, 1, Crowns.Length);
        ScoreText.Value = $"{team.Score}";
        SelfBgGo?.IsActive = team.PlayerIds.Contains(DataManager.Instance.uid);
        if (team.PlayerIds.Count < 2) return;
        Show(game.GetPlayerDataByUid(team.PlayerIds[0]), Player1Icon, Player1Name);
        Show(game.GetPlayerDataByUid(team.PlayerIds[1]), Player2Icon, Player2Name);
    }

    private static void Show(DefProto.FishIO.Types.Player? player, Image playerIcon, Text nameText)
    {
        if (player is null) return;
        nameText.Value = Util.GetAbbreviationName(player.Nickname, NameLength);
        FormTeamDataManager.Instance.ShowHeadPic(playerIcon, player.PhotoUrl);
    }
}
