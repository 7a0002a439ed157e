/*
 * Leads the player from an explanation to an invitation. OnClickSelect opens the friend list with
 * the players of the voice channel, and the list hands its choice to TryInvitePlayerBecomeCP. That
 * method asks the server for couple details and opens UICpInvite with them, unless the chosen
 * player already has a partner.
 */
namespace Client;

/// <summary>Explains to players without a partner how to find one, and lets them choose someone from their voice channel.</summary>
public sealed class UICpSelect : UIPopWindow
{
    private const float HintTime = 2;

    public void OnClickSelect()
    {
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("加入语音后才能选择同伴哦" + RideCompanion.HowToMeetHint, HintTime);
            Close();
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = ParkDataManager.Instance.GetVoiceRoomPlayersId(),
            SelectPlayersDelegate = TryInvitePlayerBecomeCP,
        });
    }

    private void TryInvitePlayerBecomeCP(List<long>? chosenUids)
    {
        // Only the first uid counts. A null or empty list ends here and leaves this window open.
        if (chosenUids is not [var uid, ..]) return;
        GameService.Instance.GetCoupleDetailInfo(
            uid, 0,
            detail =>
            {
                if (detail.TargetHasCouple) Util.ShowFlyText("该玩家已有CP", HintTime);
                else UIManager.Instance.OpenPopWindow(UIDef.UICpInvite, args: detail);
            },
            (code, message) => Util.ShowFlyText(code == "OBE-071" ? message : "无法与该玩家进行CP", HintTime));
        // Closes without waiting for the reply. The callbacks above use no member of this window
        // that closing could affect.
        if (IsAlive) Close();
    }
}
