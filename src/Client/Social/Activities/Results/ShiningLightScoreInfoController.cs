/*
 * Shows the starlight points of the leader, the player and their team, reread from DataManager on
 * each update.
 */
namespace Client;

public sealed class ShiningLightScoreInfoController : ContestScoreInfoController
{
    public Text textTopScore;
    public Text textMyScore;
    public Text textTeamScore;

    private protected override void UpdateScoreInfo(int teamID)
    {
        var data = DataManager.Instance;
        // Only the Player role sees these texts, but None leaves their visibility unchanged.
        if (data.activityRole != ActivityRole.None)
            textTopScore.Object.IsActive = textMyScore.Object.IsActive = textTeamScore.Object.IsActive =
                data.activityRole == ActivityRole.Player;
        textTeamScore.Value = $"队伍积分:{data.GetSelfTeamData()?.StarLightData?.Points ?? 0}";
        textMyScore.Value = $"我的积分:{data.GetSelfTeamMateInfo()?.StarLightData?.Points ?? 0}";
        // Keeps the old text if no team leads.
        if (data.GetMaxShiningLightTeamData() is { } top) textTopScore.Value = $"冠军：{top.Name}队    {top.StarLightData?.Points ?? 0}分";
    }
}
