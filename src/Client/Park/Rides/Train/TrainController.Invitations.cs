/*
 * Runs both sides of an invitation. The inviter goes from AskWhomToInvite through Invite to
 * OnTrainStationInviteReply, while the invited player enters at OnSelfAgree; both ends join the
 * voice room and then call ReadySelfTrain. The flag waittingInvite and the reply listener belong
 * together: StopWaitingForReply ends both, whether the wait ends by a reply, a cancellation, an
 * accepted invitation or leaving the park.
 */
using DefProto;

namespace Client;

/// <summary>Lets the player invite a companion to a train ride, or accept such an invitation.</summary>
public sealed partial class TrainController
{
    private void AskWhomToInvite()
    {
        // The list of possible companions is filled from the voice room, so the player has to be
        // in it first.
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("加入语音后才能邀请同伴哦" + RideCompanion.HowToMeetHint, 2);
            return;
        }
        if (RechargeManager.Instance.CheckCoinAndrRecharge(doublePrice, "double_carriage")) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = ParkDataManager.Instance.GetVoiceRoomPlayersId(),
            SelectPlayersDelegate = Invite,
        });
    }

    private void Invite(List<long>? chosenUids)
    {
        if (RideCompanion.FindAvailableCompanion(chosenUids) is not { } companion) return;
        // The listener is in place before the request goes out, and is removed if the server
        // refuses. Replies count only after the success callback has set waittingInvite.
        SetListeningToReply(true);
        GameService.Instance.OnSendCSFacilityStart(
            Type, StationId, ModelType.Mtidle, companion.playerData.uid, 0,
            _ =>
            {
                waittingInvite = true;
                WaittingInviteBox.ShowBox(CancelInvitation);
            },
            (code, _) =>
            {
                RefusalTexts.ShowInviteeRefusal(code, RideFailed);
                SetListeningToReply(false);
            });
    }

    /// <summary>
    /// Waiting ends only once the server confirms. If cancelling fails, the invitation stays open
    /// and a reply can still seat the player.
    /// </summary>
    private void CancelInvitation() =>
        GameService.Instance.OnSendCSFacilityCancel(Type, StationId, StopWaitingForReply, (_, _) => Util.ShowFlyText("取消等待失败", 2));

    private void SetListeningToReply(bool isListening)
    {
        // Removing first keeps a single registration, even if this is called twice in a row with
        // true.
        EventDispatcher.Instance.RemoveListener<SCFacilityReplyPush>(EventType.ParkTrainStationInviteReply, OnTrainStationInviteReply);
        if (isListening)
            EventDispatcher.Instance.AddListener<SCFacilityReplyPush>(EventType.ParkTrainStationInviteReply, OnTrainStationInviteReply);
    }

    private void StopWaitingForReply()
    {
        SetListeningToReply(false);
        waittingInvite = false;
    }

    private void OnTrainStationInviteReply(SCFacilityReplyPush push)
    {
        if (!waittingInvite) return;
        ParkDataManager.ShowCancelTip(push);
        StopWaitingForReply();
        if (!push.IsAgree || Self is not { } self) return;
        var companion = GameManager.Instance.GetPlayer(push.InviteeUid);
        JoinVoiceRoom(push.ChannelUid, self, companion);
        // The inviter takes the second seat and the invited player the first. OnSelfAgree passes
        // the riders in the matching order, so both players see the same seating.
        ReadySelfTrain(companion, self, false);
        Track(doublePrice, push.InviteeUid.ToString(), push.ChannelUid);
    }

    /// <summary>Seats the two riders after the player has accepted an invitation.</summary>
    private void OnSelfAgree(SCFacilityInvitePush push)
    {
        // If two players have invited each other, both may already be sitting on the train.
        if (push.Type != Type || currentSelfTrain is not null || Self is not { } self) return;
        // The player's own pending invitation is withdrawn before they are seated. Waiting stops
        // at once here, so a late reply to it can't start a second ride.
        if (waittingInvite)
        {
            WaittingInviteBox.CloseBox();
            GameService.Instance.OnSendCSFacilityCancel(Type, StationId);
            StopWaitingForReply();
        }
        var companion = GameManager.Instance.GetPlayer(push.InviterUid);
        JoinVoiceRoom(push.ChannelUid, self, companion);
        ReadySelfTrain(self, companion, false);
    }

    private void JoinVoiceRoom(string channel, SelfPlayer self, Player? companion)
    {
        var riders = new Dictionary<long, PlayerData> { [self.playerData.uid] = self.playerData };
        if (companion is not null) riders[companion.playerData.uid] = companion.playerData;
        sceneParkController.EnterFacilityVoice(channel, riders, true);
    }
}
