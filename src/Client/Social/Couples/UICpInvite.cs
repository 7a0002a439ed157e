/*
 * Lets the player invite the TargetUid of the given couple details to a ceremony. OnOpened picks
 * the buttons and shows price and portrait. Both buttons end in SendInvitation and differ only in
 * the payer's uid: the player's own or the target's. SendInvitation checks that the target can be
 * reached, sends the request, and on success swaps this window for a waiting box that can cancel
 * the invitation.
 */
using DefProto;

namespace Client;

/// <summary>A window where the player asks someone to become their partner, and chooses who pays for the ceremony.</summary>
public sealed class UICpInvite : UIPopWindow<SCCoupleLevelDetail>
{
    private const float HintTime = 2;

    public SceneObject SendBtnGO;
    public SceneObject InviteBtnGO;
    public Text SendCostText;
    public Text InviteCostText;
    public Image AvatarImg;
    public Text AvatarName;

    private SCCoupleLevelDetail CoupleLevelDetail = new();

    /// <summary>
    /// Looked up again on each use, so it turns null as soon as GetPlayer no longer finds the
    /// target.
    /// </summary>
    private Player? Partner => GameManager.Instance.GetPlayer(CoupleLevelDetail.TargetUid);

    protected override void OnOpened(SCCoupleLevelDetail? arg)
    {
        // Without an argument the empty default details stay, so later code needs no null check.
        CoupleLevelDetail = arg ?? CoupleLevelDetail;
        var paysAlone = HostAppInfo.Instance.client_type == "c";
        // Client type "c" gets only the send button. Other types get the invite button, plus the
        // send button if the price isn't 0: a price of 1314 shows both, a price of 0 only the
        // invite button.
        SendBtnGO.IsActive = paysAlone || CoupleLevelDetail.Price != 0;
        InviteBtnGO.IsActive = !paysAlone;
        SendCostText.Value = InviteCostText.Value = $"X{CoupleLevelDetail.Price}";
        if (Partner?.playerData is not { } partner) return;
        Util.ShowHeadPic(AvatarImg, partner.avatar);
        AvatarName.Value = partner.nick_name;
    }

    /// <summary>Sends an invitation to a ceremony that the player pays for.</summary>
    public void OnClickSend()
    {
        // A true result stops the invitation, so it goes out only when the check returns false.
        if (!RechargeManager.Instance.CheckCoinAndrRecharge(CoupleLevelDetail.Price, "become_couple"))
            SendInvitation(DataManager.Instance.uid);
    }

    /// <summary>Sends an invitation to a ceremony that the invitee pays for.</summary>
    public void OnClickInvite() => SendInvitation(CoupleLevelDetail.TargetUid);

    private void SendInvitation(long payerUid)
    {
        var target = CoupleLevelDetail.TargetUid;
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom || !ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(target))
        {
            Util.ShowFlyText("对方玩家不在语音中", HintTime);
            return;
        }
        // A target without a Player object skips this check, and the request is still sent.
        if (Partner is { } partner && !partner.CheckOtherPlayerCanInteractable()) return;
        GameService.Instance.InviteBecomeCouple(
            target, payerUid,
            _ =>
            {
                WaittingInviteBox.ShowBox(
                    () => GameService.Instance.OnSendCSFacilityCancel(FacilityType.TbecomeCouple, GameService.BecomeCoupleMachineID));
                // The player may have closed the window before the answer came, so only a living
                // window is closed.
                if (IsAlive) Close();
            },
            (code, message) =>
                Util.ShowFlyText(code == "OBE-071" ? message : RefusalTexts.GetInviteeRefusal(code) ?? "邀请失败，请重新尝试", HintTime));
    }
}
