/*
 * Names the events that couple, wish and lucky bag code exchanges through EventDispatcher, so that
 * sender and listener share one constant.
 */
namespace Client;

/// <summary>Event names for couples, wishes and lucky bags.</summary>
public static partial class EventType
{
    public const string ParkBecomeCoupleInvite = "park_become_couple_invite";
    public const string OnStartBecomeCouple = "on_start_become_couple";
    /// <summary>
    /// UICpConfirm listens for this with an SCCouplePush argument and closes when it arrives.
    /// </summary>
    public const string OnFinishBecomeCouple = "on_finish_become_couple";
    public const string NewCouple = "new_couple";
    public const string DismissCouple = "dismiss_couple";
    public const string TakeWishingStart = "take_wishing_start";
    public const string TakeWishingFinish = "take_wishing_finish";
    public const string TakeWishingBreak = "take_wishing_break";
    /// <summary>
    /// Sent without an argument, so listeners read the new list from ParkDataManager.
    /// </summary>
    public const string WishingListUpdate = "wishing_list_update";
    public const string WishingItemContentUpdate = "wishing_item_content_update";
    public const string SelfAndCPInSameVoiceRoomChange = "self_and_CP_In_Same_Voice_Room_Change";
    public const string BlindBoxStateUpdate = "blind_Box_State_Update";
}
