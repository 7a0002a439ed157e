using DefProto;

namespace Client;

/// <summary>Keeps track of the planes that cross the park, and of the treasure boxes that they drop.</summary>
public sealed partial class ParkDataManager
{
    private const int MinRemainingTime = 3000;

    public Dictionary<long, AirdropState.Types.Plane> Planes { get; } = [];

    public Dictionary<long, AirdropState.Types.Box> AirBoxs { get; } = [];

    /// <summary>The ID of the plane that dropped each box, keyed by the box's ID.</summary>
    public Dictionary<long, long> AirBoxToPlane { get; } = [];

    /// <summary>The ID of the airdrop. The server needs it when the player opens a treasure box.</summary>
    public int AidDropId { get; private set; }

    public void SetAirdropStates(AirdropState? state)
    {
        if (state is not { Planes.Count: > 0 }) return;
        AidDropId = state.Id;
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        foreach (var plane in state.Planes)
        {
            if (!plane.Boxes.Any(box => box.DisappearTimestamp > now + MinRemainingTime)) continue;
            var isNew = !Planes.ContainsKey(plane.Id);
            Planes[plane.Id] = plane;
            foreach (var box in plane.Boxes)
            {
                if (isNew)
                {
                    AirBoxs[box.Id] = box;
                    AirBoxToPlane[box.Id] = plane.Id;
                }
                else if (box.Claimed && AirBoxs.TryGetValue(box.Id, out var known) && !known.Claimed)
                {
                    AirBoxs[box.Id] = box;
                    EventDispatcher.Instance.DispatchEvent(EventType.AirDropOpenBox, box);
                }
            }
            if (isNew) EventDispatcher.Instance.DispatchEvent(EventType.AirDropNewPlane, plane);
        }
    }

    /// <summary>Removes a treasure box. If it was the last unopened box of its plane, the plane is removed, too.</summary>
    public void DelAirBox(long boxId)
    {
        AirBoxs.Remove(boxId);
        if (!AirBoxToPlane.Remove(boxId, out var planeId) || !Planes.TryGetValue(planeId, out var plane)) return;
        if (plane.Boxes.Any(box => !box.Claimed && AirBoxs.ContainsKey(box.Id))) return;
        Planes.Remove(planeId);
        foreach (var box in plane.Boxes)
        {
            AirBoxs.Remove(box.Id);
            AirBoxToPlane.Remove(box.Id);
        }
    }
}
