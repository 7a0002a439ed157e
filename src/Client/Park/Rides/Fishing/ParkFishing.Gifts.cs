/*
 * Decides who gets a catch and reports the choice. SelectFriendToSendGift is the way in for
 * sharing, and it ends in SendGiftToFriend or SendGiftToSelf. Keeping the catch is the fallback
 * when the player is outside the voice room, picks nobody or the gift fails.
 */
using DefProto;

namespace Client;

/// <summary>Lets the player keep what they have caught while fishing, or give it to someone else.</summary>
public sealed partial class ParkFishing
{
    public void SelectFriendToSendGift(FishingState state)
    {
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("加入语音后才能给同伴送礼物哦" + RideCompanion.HowToMeetHint, 2);
            SendGiftToSelf(state);
            CloseBaseView();
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = ParkDataManager.Instance.GetVoiceRoomPlayersId(),
            SelectPlayersDelegate = chosen =>
            {
                // Just the first chosen friend gets the gift. A null or empty list doesn't match
                // the pattern, so the player keeps the catch.
                if (chosen is [var uid, ..]) SendGiftToFriend(state, uid);
                else SendGiftToSelf(state);
                CloseBaseView();
            },
        });
    }

    public void SendGiftToSelf(FishingState state)
    {
        // Keeping a catch is the same request as giving it away, with the player's own uid as the
        // recipient.
        GameService.Instance.OnSendCSFacilityFishing(machineId, DataManager.Instance.uid);
        RewardView.ShowAvatarHint(state.Item);
        TrackPoint(state, "");
    }

    public void SendGiftToFriend(FishingState state, long uid) => GameService.Instance.OnSendCSFacilityFishing(
        machineId, uid,
        _ =>
        {
            Util.ShowFlyText("赠送成功!");
            // Tracked on success alone. After a failure, SendGiftToSelf tracks the catch with an
            // empty target, so it isn't counted twice.
            TrackPoint(state, uid.ToString());
        },
        (_, _) =>
        {
            Util.ShowFlyText("赠送失败!");
            SendGiftToSelf(state);
        });

    private static void TrackPoint(FishingState state, string targetUid)
    {
        var item = state.Item?.ItemConfigId ?? 0;
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_FISHING_RESULT,
            ("cost", SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.FishingPrice ?? 0), ("reward_id", item),
            ("reward_name", GetRewardName(item)), ("target_uid", targetUid));
    }
}
