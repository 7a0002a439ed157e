namespace Client;

/// <summary>One invitation into a team.</summary>
public sealed class AppleContestInviteeItemController : Component
{
    public Text textMsg;

    private AppleContestInviteeController mainController;
    private int teamId;

    public void InitData(AppleContestInviteeController main, AppleContestInviteeController.Arg invitation)
    {
        mainController = main;
        teamId = invitation.teamId;
        var name = GameManager.Instance.GetPlayer(invitation.uid)?.playerData.nick_name;
        textMsg.Value = $"{name} 邀请你加入队伍 {DataManager.Instance.GetTeamData(teamId)?.Name}";
    }

    public void OnClickJoin()
    {
        if (DataManager.Instance.GetTeamData(teamId) is { Players.Count: >= ActivityBase.MostMates })
        {
            Util.ShowFlyText("队伍已满");
            return;
        }
        GameService.Instance.TeamJoin(teamId);
        mainController.Close();
    }
}
