/*
 * Takes a boat's crew from boarding to landing. Board stores the two player ids, seats the players
 * that are found and starts the trip, while DisembarkCrew puts them ashore and ends it. Players
 * who enter the scene in between are seated by OnPlayerJoinScene, which relies on the in-boat
 * flags. Button updates set four held flags, which DealInput turns into engine power. For the
 * local player, BeginOwnTrip and EndOwnTrip also switch the camera, sound and controls.
 */
using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;
using Transform = Engine.Transform;

namespace Client;

/// <summary>Lets two players board and leave a boat, and handles their steering buttons.</summary>
public sealed partial class Boat
{
    private const float BoatingCameraDistance = 10;
    private const float StepOutHeight = 0.2f;

    /// <summary>
    /// Each button has its own flag, so releasing one leaves the other in force. If both are held,
    /// DealInput lets forward win, and back takes over once forward is released.
    /// </summary>
    private bool leftPlayerForward;
    private bool leftPlayerBack;
    private bool rightPlayerForward;
    private bool rightPlayerBack;

    public Transform LeftSeatTrans { get; private set; }

    public Transform RightSeatTrans { get; private set; }

    /// <summary>Where the left player stood before boarding. They return there when they leave the boat.</summary>
    [NotASetting]
    public Vector3 LeftPlayerTakeBoatPos { get; private set; }

    [NotASetting]
    public Vector3 RightPlayerTakeBoatPos { get; private set; }

    public bool IsLeftPlayerInBoat { get; private set; }

    public bool IsRightPlayerInBoat { get; private set; }

    /// <summary>Whether the local player is in this boat.</summary>
    public bool IsSelfBoat { get; private set; }

    /// <summary>Whether this client moves the boat. All other clients follow the positions that it sends.</summary>
    public bool IsSelfController => IsSelfBoat && boatData.LeaderPlayerUid == OwnUid;

    private static SceneParkController? Park => SceneMan.Instance.GetCurrentSceneController<SceneParkController>();

    public void PlayerGetInBoat(Player? player, bool rightSide)
    {
        // Board passes null for a player who can't be found. The in-boat flag then stays unset, so
        // OnPlayerJoinScene can seat that player later.
        if (player is null) return;
        // Save the position before the player sits down, because PlayerGetOutBoat needs the spot
        // where they stood ashore.
        if (rightSide) (RightPlayerTakeBoatPos, IsRightPlayerInBoat) = (player.Transform.Position, true);
        else (LeftPlayerTakeBoatPos, IsLeftPlayerInBoat) = (player.Transform.Position, true);
        player.SetCollisionsEnabled(false, this);
        player.SitDown(rightSide ? RightSeatTrans : LeftSeatTrans);
        player.GetInBoat(this);
        // The banner for a crewmate depends on IsSelfBoat, so Board must set it before seating
        // anyone.
        if (player is SelfPlayer self) BeginOwnTrip(self);
        else if (IsSelfBoat) Park?.AddPlayerVoiceBanner([player]);
    }

    public void PlayerGetOutBoat(Player? player, bool rightSide)
    {
        if (player is null) return;
        player.SetCollisionsEnabled(true, this);
        // Lifts the player slightly above the saved spot: a saved height of 1 becomes 1.2.
        player.GetUp((rightSide ? RightPlayerTakeBoatPos : LeftPlayerTakeBoatPos) + Vector3.UnitY * StepOutHeight);
        player.GetOutBoat();
        if (player is SelfPlayer self) EndOwnTrip(self);
    }

    /// <summary>
    /// Updates are matched to a side by player id, and those from anyone outside the crew are
    /// ignored.
    /// </summary>
    public void OnPlayerOperatorUpdate(SCBoatOperatePush.Types.Data buttonUpdate)
    {
        if (!IsBoating) return;
        if (buttonUpdate.PlayerUid == boatData.LeftPlayerUid) Press(buttonUpdate, ref leftPlayerForward, ref leftPlayerBack);
        else if (buttonUpdate.PlayerUid == boatData.RightPlayerUid) Press(buttonUpdate, ref rightPlayerForward, ref rightPlayerBack);
    }

    private static void Press(SCBoatOperatePush.Types.Data buttonUpdate, ref bool isForwardHeld, ref bool isBackHeld)
    {
        if (buttonUpdate.Opcode == EOpCode.Forward) isForwardHeld = buttonUpdate.IsPressed;
        else if (buttonUpdate.Opcode == EOpCode.Backward) isBackHeld = buttonUpdate.IsPressed;
    }

    /// <summary>
    /// The order of the ids decides the seats: the first is left and the second is right. The list
    /// must hold at least two entries.
    /// </summary>
    private void Board(DefProto.Boat crewUpdate)
    {
        (boatData.LeftPlayerUid, boatData.RightPlayerUid) = (crewUpdate.Players[0], crewUpdate.Players[1]);
        IsSelfBoat = crewUpdate.Players.Contains(OwnUid);
        // Forget which boat sank the previous crew.
        SetDeathInfo(0);
        var (left, right) =
            (GameManager.Instance.GetPlayer(boatData.LeftPlayerUid), GameManager.Instance.GetPlayer(boatData.RightPlayerUid));
        PlayerGetInBoat(left, rightSide: false);
        PlayerGetInBoat(right, rightSide: true);
        if (IsSelfBoat)
        {
            // Either player may be null here, and OfType drops nulls before the dictionary is
            // built.
            Player?[] crew = [left, right];
            Park?.EnterFacilityVoice(
                crewUpdate.ChannelUid, crew.OfType<Player>().ToDictionary(player => player.playerData.uid, player => player.playerData),
                true);
            EventDispatcher.Instance.DispatchEvent(
                EventType.ParkGuideFacilityState, FacilityType.Tboat, ParkGuide.Types.FacilityRecordType.FrtPlayed);
        }
        StartBoating();
    }

    /// <summary>
    /// Both events go out before QuitBoating runs, so listeners are called while the trip has not
    /// yet been closed. OnSelfQuitBoat is raised only on the clients of the crew.
    /// </summary>
    private void DisembarkCrew()
    {
        var wasOwn = IsSelfBoat;
        PlayerGetOutBoat(GameManager.Instance.GetPlayer(boatData.LeftPlayerUid), rightSide: false);
        PlayerGetOutBoat(GameManager.Instance.GetPlayer(boatData.RightPlayerUid), rightSide: true);
        if (wasOwn) EventDispatcher.Instance.DispatchEvent(EventType.OnSelfQuitBoat);
        EventDispatcher.Instance.DispatchEvent(EventType.OnQuitBoat, ID);
        QuitBoating();
    }

    private void BeginOwnTrip(SelfPlayer self)
    {
        GameManager.Instance.RemoveGuideArrow();
        SeaSwellAudio?.Play();
        if (Sea is { } sea)
        {
            sea.CloseGamePopView();
            sea.SelfBoat = this;
            sea.CurrentInAttackState = false;
        }
        UIManager.Instance.OpenLevelWindow(UIDef.UIBoatOperator, moveToBottom: true);
        CameraController.Instance?.SetCameraDistance(BoatingCameraDistance);
        CameraController.Instance?.SetCameraBoatingView(Transform.Forward);
        GameManager.Instance.BeginTask(this, ScreenControls.All);
        GameManager.Instance.mainUI?.ForceUpdateCpPetUI();
    }

    private void EndOwnTrip(SelfPlayer self)
    {
        SeaSwellAudio?.Stop();
        CameraController.Instance?.ResetCameraDistance();
        // Turn the player and the camera the way the moored boat is pointing. Otherwise, the two players on the pier could block each
        // other's view.
        var ahead = Vector3.Transform(Vector3.UnitZ, originRot);
        self.ForceSetRotation(Angle.GetYaw(ahead));
        CameraController.Instance?.SetCameraBoatingView(ahead);
        Park?.ExitFacilityVoice();
        if (Sea is { } sea) sea.SelfBoat = null;
        GameManager.Instance.EndTask(this);
        GameManager.Instance.mainUI?.ForceUpdateCpPetUI();
    }

    /// <summary>Puts players into their seats if they appear in the scene after their boat has set out.</summary>
    private void OnPlayerJoinScene(List<Player> players)
    {
        if (!IsBoating) return;
        foreach (var player in players)
        {
            // The flag check keeps a seated player from being boarded again, which would overwrite
            // the saved shore position with the one on the boat.
            if (player.playerData.uid == boatData.LeftPlayerUid && !IsLeftPlayerInBoat) PlayerGetInBoat(player, rightSide: false);
            if (player.playerData.uid == boatData.RightPlayerUid && !IsRightPlayerInBoat) PlayerGetInBoat(player, rightSide: true);
        }
    }

    /// <summary>
    /// Clears only the flags, so that a crew member who comes back during the trip is seated again.
    /// Their return position is then taken anew from where they reappear.
    /// </summary>
    private void OnPlayerExitScene(List<Player> players)
    {
        if (!IsBoating) return;
        foreach (var player in players)
        {
            if (player.playerData.uid == boatData.LeftPlayerUid) IsLeftPlayerInBoat = false;
            if (player.playerData.uid == boatData.RightPlayerUid) IsRightPlayerInBoat = false;
        }
    }
}
