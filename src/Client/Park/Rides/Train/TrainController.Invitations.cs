using DefProto;

namespace Client;

/// <summary>Invitations to share a train ride, from the player to others, and from others to the player.</summary>
public sealed partial class TrainController
{
    private void ChoosePartner()
    {
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("加入语音后才能邀请同伴哦" + RidePartner.HowToMeet, 2);
            return;
        }
        if (RechargeManager.Instance.CheckCoinAndrRecharge(doublePrice, "double_carriage")) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = ParkDataManager.Instance.GetVoiceRoomPlayersId(),
            SelectPlayersDelegate = Invite,
        });
    }

    private void Invite(List<long>? chosen)
    {
        if (RidePartner.Find(chosen) is not { } partner) return;
        ListenToReply(true);
        GameService.Instance.OnSendCSFacilityStart(
            Type, StationId, ModelType.Mtidle, partner.playerData.uid, 0,
            _ =>
            {
                waittingInvite = true;
                WaittingInviteBox.ShowBox(CancelInvitation);
            },
            (code, _) =>
            {
                RefusalTexts.TellOfGuest(code, Failed);
                ListenToReply(false);
            });
    }

    private void CancelInvitation() =>
        GameService.Instance.OnSendCSFacilityCancel(Type, StationId, StopWaiting, (_, _) => Util.ShowFlyText("取消等待失败", 2));

    private void ListenToReply(bool isListening)
    {
        EventDispatcher.Instance.RemoveListener<SCFacilityReplyPush>(EventType.ParkTrainStationInviteReply, OnTrainStationInviteReply);
        if (isListening)
            EventDispatcher.Instance.AddListener<SCFacilityReplyPush>(EventType.ParkTrainStationInviteReply, OnTrainStationInviteReply);
    }

    private void StopWaiting()
    {
        ListenToReply(false);
        waittingInvite = false;
    }

    private void OnTrainStationInviteReply(SCFacilityReplyPush push)
    {
        if (!waittingInvite) return;
        ParkDataManager.ShowCancelTip(push);
        StopWaiting();
        if (!push.IsAgree || Self is not { } self) return;
        var partner = GameManager.Instance.GetPlayer(push.InviteeUid);
        EnterVoice(push.ChannelUid, self, partner);
        ReadySelfTrain(partner, self, false);
        Track(doublePrice, push.InviteeUid.ToString(), push.ChannelUid);
    }

    /// <summary>Seats the two riders after the player has accepted an invitation.</summary>
    private void OnSelfAgree(SCFacilityInvitePush push)
    {
        // If two players invite each other, the other player may have accepted first. Both then already sit in the train.
        if (push.Type != Type || currentSelfTrain is not null || Self is not { } self) return;
        if (waittingInvite)
        {
            WaittingInviteBox.CloseBox();
            GameService.Instance.OnSendCSFacilityCancel(Type, StationId);
            StopWaiting();
        }
        var partner = GameManager.Instance.GetPlayer(push.InviterUid);
        EnterVoice(push.ChannelUid, self, partner);
        ReadySelfTrain(self, partner, false);
    }

    private void EnterVoice(string channel, SelfPlayer self, Player? partner)
    {
        var riders = new Dictionary<long, PlayerData> { [self.playerData.uid] = self.playerData };
        if (partner is not null) riders[partner.playerData.uid] = partner.playerData;
        sceneParkController.EnterFacilityVoice(channel, riders, true);
    }
}
