/*
 * Asks the server for a turn on the given cannon and shows a waiting text once the request is
 * answered. The window closes itself when ParkCannon announces a shot for the local player.
 */
using DefProto;

namespace Client;

/// <summary>The window in which the player joins the queue for the cannon, and waits for their turn.</summary>
public sealed class UICannonWait : UIPopWindow<ParkCannon>
{
    public SceneObject PlayBtnGo;
    public SceneObject WaitTextGo;

    private ParkCannon targetCannon;

    protected override void OnOpened(ParkCannon? arg)
    {
        // The caller must pass a cannon, because both requests to the server read its ID.
        targetCannon = arg!;
        EventDispatcher.Instance.AddListener<ManCannonState>(EventType.ParkCannonFire, OnCannonFire);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "cannon"));
        EventDispatcher.Instance.DispatchEvent(
            EventType.ParkGuideFacilityState, FacilityType.TmanCannon, ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    public void OnClickPlay()
    {
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "cannon"));
        GameService.Instance.OnSendCSFacilityStart(FacilityType.TmanCannon, targetCannon.ID, Facility.Types.ModelType.Mtidle, 0, 0, _ =>
        {
            // The reply can arrive after the window has closed, when its objects must no longer be
            // touched.
            if (!IsAlive) return;
            PlayBtnGo.IsActive = false;
            WaitTextGo.IsActive = true;
        });
    }

    /// <summary>Closing the window takes the player out of the queue.</summary>
    public override void OnBtnClose()
    {
        base.OnBtnClose();
        GameService.Instance.OnSendCSFacilityExit(FacilityType.TmanCannon, targetCannon.ID);
    }

    private void OnCannonFire(ManCannonState state)
    {
        // The event is sent for other players' shots too, so the ID is compared. Close is called
        // directly because OnBtnClose would also send the exit request.
        if (state.PlayerUid == DataManager.Instance.uid) Close();
    }
}
