/*
 * Sends the requests for making a wish with a partner and for reading the wishes on the tree. A
 * joint wish is a facility session: inviting starts it, confirming sends the player's text, and
 * quitting leaves it, all with the same facility type and machine ID. The two queries also pass
 * their replies to ParkDataManager, which stores them and notifies listeners.
 */
using DefProto;

namespace GameServer;

/// <summary>Server requests for the wishing tree, where couples leave wishes that everyone can read.</summary>
public sealed partial class GameService
{
    public void InviteCpTakeWishing(long uid, Action<SCFacilityStart>? succ = null, Action<string, string>? err = null) =>
        Ask(
            "room.facility.start", new CSFacilityStart { Type = FacilityType.TwishTree, Id = WishingTreeMachineID, InviteUid = uid }, succ,
            err);

    public void QuitTakeWishing(Action<SCFacilityExit>? succ = null, Action<string, string>? err = null) =>
        OnSendCSFacilityExit(FacilityType.TwishTree, WishingTreeMachineID, succ, err);

    public void ConfirmTakeWishingContent(string content, Action<SCFacilityAction>? succ = null, Action<string, string>? err = null) =>
        Ask("room.facility.action", new CSFacilityAction
        {
            Type = FacilityType.TwishTree,
            Id = WishingTreeMachineID,
            WishTree = new CSFacilityAction.Types.WishTreeAction { Content = content },
        }, succ, err);

    public void QueryWishTreeList(Action<SCWishTreeList>? succ = null, Action<string, string>? err = null) =>
        Ask<SCWishTreeList>("game.wishtree.list", new CSWishTreeList(), reply =>
        {
            // The caller's callback runs before the store is updated, so it has to take new wishes
            // from the reply, not from ParkDataManager.
            succ?.Invoke(reply);
            ParkDataManager.Instance.UpdateWishingList(reply);
        }, err);

    public void QueryWishTreeItemContent(long id, Action<SCWishTreeContent>? succ = null, Action<string, string>? err = null) =>
        Ask<SCWishTreeContent>("game.wishtree.content", new CSWishTreeContent { Id = id }, reply =>
        {
            // As with the list, the stored wish gets its texts only after this callback returns.
            succ?.Invoke(reply);
            ParkDataManager.Instance.UpdateWishingItem(reply);
        }, err);
}
