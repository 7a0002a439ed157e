/*
 * Loads the tables and then sends two invitations from different players and teams through the
 * controller, as a server push would.
 */
namespace Gallery;

public sealed class CommonTeamInviteeControllerSample : Sample
{
    public void ShowInvitations()
    {
        TableManager.Instance.LoadTables();
        CommonTeamController.Instance.OnInvitePush(new DefProto.SCGameTeamInvitePush { TeamId = 1, InviterId = 5 });
        CommonTeamController.Instance.OnInvitePush(new DefProto.SCGameTeamInvitePush { TeamId = 2, InviterId = 6 });
    }
}
