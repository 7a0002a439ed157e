/*
 * Handles the click on a box, the opening that the server announces, and the statistics for both
 * ends of a box's life. OnClick only sends a request and shows the reward on success; the lid
 * opens in OpenBox, which AirDropController calls for the announcement. The distances are stored
 * when the box drops and lands, and sent when it ends.
 */
using DefProto;

namespace Client;

/// <summary>Lets players open a treasure box, and sends usage statistics about it.</summary>
public sealed partial class JewelBox
{
    private const string BoxTakenText = "此宝箱已被开启";

    private float drop_stat_dis;
    private float drop_end_dis;

    public void OnClick()
    {
        // Ignore further clicks until the server has answered the first one.
        if (GameManager.Instance.HasTask) return;
        if (info.Claimed || hasOpen)
        {
            Util.ShowFlyText(BoxTakenText);
            return;
        }
        // The reply comes later, so the callback keeps the id and reward as they were at the
        // click.
        var copy = info.Clone();
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tairdrop, ParkDataManager.Instance.AidDropId, ModelType.Mtidle, 0, 0,
            _ => UIManager.Instance.OpenPopWindow(UIDef.UIAirJewelBoxResult, args: new JewelBoxResult.Arg { item = copy.Reward }),
            (_, _) => Util.ShowFlyText(BoxTakenText), boxId: copy.Id);
    }

    /// <summary>Shows that a player has opened the box.</summary>
    public void OpenBox(AirdropState.Types.Box box)
    {
        // The first announcement wins; a repeated one would restart the animation and send the
        // statistics twice.
        if (hasOpen || hasDestroy) return;
        hasOpen = true;
        GameManager.Instance.mainUI?.RemoveInteractiveTip(Object);
        boxOpenAudio.Play();
        animator.Play("Open");
        // OnFrame removes the box once this time has passed, which leaves 4 seconds for the
        // animation.
        destroyTime = World.Time.RealNow + OpenTime;
        // The reward id is reported only if this player claimed the box, and is 0 for anyone
        // else's.
        TrackBoxEnd(wasOpened: true, box.ClaimUid == DataManager.Instance.uid ? box.Reward?.ItemConfigId ?? 0 : 0);
    }

    private static string FormatDistance(float distance) => distance.ToString("F1");

    /// <summary>
    /// Measures along the ground: a point 3 and 4 units away on X and Z gives 5, whatever its
    /// height. Without an own player the result is 0.
    /// </summary>
    private static float GetPlayerDistance(Vector3 point) =>
        GameManager.Instance.selfPlayer is { } self ? ((self.Transform.Position - point) with { Y = 0 }).Length() : 0;

    private void TrackBoxDrop()
    {
        drop_stat_dis = GetPlayerDistance(dropPos);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_AIR_DROP, ("dis_start", FormatDistance(drop_stat_dis)), ("box_id", info.Id));
    }

    /// <summary>
    /// The duration counts whole seconds since the planned landing: 12600 ms against a
    /// FallTimestamp of 10000 gives 3.
    /// </summary>
    private void TrackBoxEnd(bool wasOpened, int rewardItemId) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_AIR_DROP_OPEN, ("reward_id", rewardItemId), ("dis_start", FormatDistance(drop_stat_dis)),
        ("dis_end", FormatDistance(drop_end_dis)), ("box_id", info.Id), ("is_open", wasOpened ? "1" : "0"),
        ("dis_open", FormatDistance(GetPlayerDistance(fallPos))),
        ("duration", Math.Round((Now - info.FallTimestamp) / 1000.0)));
}
