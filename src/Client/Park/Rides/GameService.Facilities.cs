using DefProto;
using FacilityType = DefProto.Facility.Types.Type;

namespace GameServer;

/// <summary>Getting on rides and off them, and inviting others.</summary>
public sealed partial class GameService
{
    public void OnSendCSFacilityStart(
        FacilityType type, int id, Facility.Types.ModelType modelType, long inviteUid, int slotsId,
        Action<SCFacilityStart>? succ = null, Action<string, string>? err = null, int chairCount = 2, long boxId = 0) =>
        Ask("room.facility.start", new CSFacilityStart
        {
            Type = type,
            Id = id,
            ModelType = modelType,
            InviteUid = inviteUid,
            SlotsId = slotsId,
            AirdropBoxId = boxId,
        }, succ, err);

    public void OnSendCSFacilityReady(FacilityType type, int id, Action<SCFacilityReady>? succ = null, Action<string, string>? err = null) =>
        Ask("room.facility.ready", new CSFacilityReady { Type = type, Id = id }, succ, err);

    public void OnSendCSFacilityExit(FacilityType type, int id, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = type, Id = id }, _ => succ?.Invoke(), err);

    public void OnSendCSFacilityCancel(FacilityType type, int id, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCFacilityCancel>("room.facility.cancel", new CSFacilityCancel { Type = type, Id = id }, _ => succ?.Invoke(), err);

    public void OnSendCSFacilityReply(FacilityType type, int id, long inviterUid, bool isAgree, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCFacilityReply>("room.facility.reply", new CSFacilityReply { Type = type, Id = id, InviterUid = inviterUid, IsAgree = isAgree }, _ => succ?.Invoke(), err);

    public void OnSendCSFacilityAction(CSFacilityAction action, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCFacilityAction>("room.facility.action", action, _ => succ?.Invoke(), err);
}
