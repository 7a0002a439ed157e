/*
 * Shows the leading team, the own team and the player's own apples. Each update rereads all of
 * them from DataManager, whichever team changed.
 */
namespace Client;

public sealed class AppleContestScoreInfoController : ContestScoreInfoController
{
    public Text textFirstTeamName;
    public Text textFirstTeamScore;
    public Text textSelfTeamScore;
    public Text textMyScore;

    private protected override void UpdateScoreInfo(int teamID)
    {
        var data = DataManager.Instance;
        var first = data.GetMaxAppleScoreTeamData();
        textFirstTeamName.Value = first is null ? "" : $"{first.Name}: ";
        textFirstTeamScore.Value = first is null ? "" : $"{first.AppleNum}";
        // Without an own team, the last two texts keep their previous values.
        if (data.GetSelfTeamData() is not { } own) return;
        textSelfTeamScore.Value = $"{own.AppleNum}";
        textMyScore.Value = $"{data.GetSelfTeamMateInfo()?.AppleNum ?? 0}";
    }
}
