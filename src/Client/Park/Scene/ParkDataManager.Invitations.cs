/*
 * Passes the server's pushes about invitations on to the rest of the client, and finishes the
 * ceremony in which two players become a couple. Invitations and some replies become events that
 * are chosen by ride type, while other replies are handled here with a tip. OnBecomeCouplePush
 * undoes what SetBecomeCoupleState began: it ends the task, leaves the ceremony and clears the
 * shared ceremony state, after ShowNewCouple has read it.
 */
using DefProto;

namespace Client;

/// <summary>Handles invitations to rides, the answers to them, and the end of a couple's ceremony.</summary>
public sealed partial class ParkDataManager
{
    public void OnSCFacilityInvitePush(SCFacilityInvitePush push)
    {
        // Types without an event of their own give null, and the push is then dropped.
        var name = push.Type switch
        {
            FacilityType.TtrainStation => EventType.ParkTrainStationInvite,
            FacilityType.TferrisWheel => EventType.ParkFerrisWheelInvite,
            FacilityType.TpopUpBucket => EventType.ParkPopUpBucketInvite,
            FacilityType.Tboat => EventType.ParkBoatingInvite,
            FacilityType.Tpuzzle => EventType.TpuzzleInvite,
            FacilityType.TbecomeCouple => EventType.ParkBecomeCoupleInvite,
            _ => null,
        };
        if (name is not null) EventDispatcher.Instance.DispatchEvent(name, push);
    }

    public void OnSCFacilityReplyPush(SCFacilityReplyPush push)
    {
        // Train, ferris wheel and bucket replies are left to the listeners of their events. The
        // other types listed here have no reply event, so the tip and the closing of the waiting
        // box happen directly.
        switch (push.Type)
        {
            case FacilityType.TtrainStation: EventDispatcher.Instance.DispatchEvent(EventType.ParkTrainStationInviteReply, push); break;
            case FacilityType.TferrisWheel: EventDispatcher.Instance.DispatchEvent(EventType.ParkFerrisWheelInviteReply, push); break;
            case FacilityType.TpopUpBucket: EventDispatcher.Instance.DispatchEvent(EventType.ParkPopUpBucketInviteReply, push); break;
            case FacilityType.Tboat:
                ShowCancelTip(push);
                PlayBoatTrackPoint(push);
                break;
            case FacilityType.Tpuzzle or FacilityType.TbecomeCouple:
                ShowCancelTip(push);
                break;
        }
    }

    public static void ShowCancelTip(SCFacilityReplyPush push)
    {
        if (!push.IsAgree)
        {
            Util.ShowFlyText(push.CancelType switch
            {
                Facility.Types.CancelType.CtisPlaying => "对方正在玩其他游乐项目",
                Facility.Types.CancelType.CtleaveScene => "对方已离线",
                Facility.Types.CancelType.CtagreeAnother => "对方没有接受你的邀请",
                Facility.Types.CancelType.CtnoMoney => "金币及礼物币不足",
                Facility.Types.CancelType.CtfacilityIsBusy => "该设施已被其他玩家使用",
                _ => "对方拒绝了你的邀请",
            }, 3);
        }
        // Runs for both answers, because the wait is over even when the invitation was accepted
        // and no tip is shown.
        WaittingInviteBox.CloseBox();
    }

    /// <summary>Returns the uids of the other players in the local player's voice room.</summary>
    public List<long> GetVoiceRoomPlayersId()
    {
        // Outside the main voice room the result is an empty list, not null.
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom) return [];
        var uids = VoiceRoomManager.Instance.GetMainVoiceRoomPlayerUIDList();
        uids.Remove(DataManager.Instance.uid);
        return uids;
    }

    public void OnBecomeCouplePush(SCCouplePush push)
    {
        // Matches the BeginTask call in SetBecomeCoupleState, and runs whether the ceremony
        // succeeded or failed.
        GameManager.Instance.EndTask(this);
        GameService.Instance.OnSendCSFacilityExit(FacilityType.TbecomeCouple, GameService.BecomeCoupleMachineID);
        if (push.State == SCCouplePush.Types.State.Failed) Util.ShowFlyText(push.Reason, 2);
        else if (push.State == SCCouplePush.Types.State.Success) ShowNewCouple(push);
        EventDispatcher.Instance.DispatchEvent(EventType.OnFinishBecomeCouple, push);
        // Cleared last, because ShowNewCouple takes the inviter and the price from this state, and
        // listeners of the event above can still read it.
        CurrentInBecomeCouple = false;
        BecomeCoupleState = null;
        CoupleLevelDetail = null;
    }

    private static void PlayBoatTrackPoint(SCFacilityReplyPush push)
    {
        // Only an accepted boat invitation counts as a game. The local player is recorded as the
        // one who started it.
        if (!push.IsAgree) return;
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_PARK_PLAY, ("game_type", nameof(FacilityType.Tboat)), ("together_uid", push.InviteeUid),
            ("start_uid", DataManager.Instance.uid), ("cost", DoubleBoatController.Price), ("room_id", push.ChannelUid));
    }

    private void ShowNewCouple(SCCouplePush push)
    {
        // With the count at 0 and IsFirstCouple set, GetCurrentTakeWishingPrice returns
        // FirstCouplePrice for the next wish. That wish raises the count to 1, and the price goes
        // back to CouplePrice.
        CurrentCpWishingCount = 0;
        if (GetFacilityPrice(FacilityType.TwishTree) is { } wish) wish.IsFirstCouple = true;
        var items = new List<UICpSuccess.ItemInfo>();
        foreach (var info in push.Infos)
        {
            if (info.Uid != DataManager.Instance.uid) DataManager.Instance.UpdateCPInfo(info);
            var player = GameManager.Instance.GetPlayer(info.Uid)?.playerData;
            // A partner whose player object is gone still gets an entry, with the account name and
            // avatar 0.
            items.Add(new UICpSuccess.ItemInfo(player?.nick_name ?? info.Account, info.SwearWords, player?.avatar ?? 0));
        }
        // Built now and not in the delayed action, because the caller sets both sources to null
        // before the window opens.
        var arg = new UICpSuccess.Arg([.. items], BecomeCoupleState?.InviterUid ?? 0, CoupleLevelDetail?.Price ?? 0);
        // Without a ceremony row there is no window, but the wish price and couple data above are
        // already updated.
        if (SceneParkController.FindCeremonyRow() is not { } row) return;
        SceneMan.Instance.GetCurrentSceneController()?.RunAfter(
            row.RunTime, () => UIManager.Instance.OpenPopWindow(UIDef.UICpSuccess, args: arg));
    }
}
