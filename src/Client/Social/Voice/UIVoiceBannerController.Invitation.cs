/*
 * Sends the partner an invitation to the dog's home, then locks the button while a countdown runs.
 * A successful reply calls Rest, which sets countdownNum and cdTime. UpdateInviteCountdown, called
 * from OnFrame, counts down from there until ResetInviteButton unlocks the button.
 * SetInviteVisible resets too, so showing or hiding the area ends a running countdown.
 */
namespace Client;

/// <summary>Lets the player invite their partner to the dog's home, at most once a minute.</summary>
public sealed partial class UIVoiceBannerController
{
    private const string Invite = "邀请CP";
    private const int Pause = 60;

    public Button inviteBtn;
    public SceneObject inviteArea;
    public Text inviteText;

    private int countdownNum;

    /// <summary>When the countdown on the invitation button last changed, in seconds of real time, or 0 if there is no countdown.</summary>
    private double cdTime;

    public void OnClickInviteBtn()
    {
        var data = DataManager.Instance;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "pet_invite"), ("param1", data.CpAccount));
        if (!data.HasCP)
        {
            DogCare.ExplainPartnerNeeded("您没有CP哦");
            return;
        }
        GameService.Instance.InviteUserScene(
            data.CPId, SceneMan.Instance.GetServiceSceneID(SceneType.PetHomeScene),
            SceneMan.SceneTypeToServiceSceneType(SceneType.PetHomeScene) ?? "",
            reply =>
            {
                Util.ShowFlyText(reply.IsOnline ? "已发送邀请" : "您的CP不在线");
                // The reply may come after the banner is gone. An offline partner starts the pause
                // too, but a refusal doesn't.
                if (IsAlive) Rest();
            },
            (code, _) =>
            {
                if (code == "OBE-505") Util.ShowFlyText("您的CP星屿游苑版本过低");
                else RefusalTexts.ShowInviteeRefusal(code);
            });
    }

    private void Rest()
    {
        inviteBtn.IsInteractable = false;
        (countdownNum, cdTime) = (Pause, World.Time.RealNow);
    }

    private void UpdateInviteCountdown()
    {
        // Each step moves cdTime to now, so the text goes from 59 down to 1 in steps of just over
        // a second, and 0 resets the button.
        if (cdTime == 0 || World.Time.RealNow - cdTime <= 1) return;
        if (--countdownNum <= 0)
        {
            ResetInviteButton();
            return;
        }
        inviteText.Value = $"{Invite}\n（{countdownNum}秒）";
        cdTime = World.Time.RealNow;
    }

    private void ResetInviteButton()
    {
        (countdownNum, cdTime) = (0, 0);
        inviteBtn.IsInteractable = true;
        inviteText.Value = Invite;
    }

    private void SetInviteVisible(bool isVisible)
    {
        inviteArea.IsActive = isVisible;
        ResetInviteButton();
    }
}
