using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;
using Transform = Engine.Transform;

namespace Client;

/// <summary>Who sits in the boat, and what they press.</summary>
public sealed partial class Boat
{
    private const float BoatingCameraDistance = 10;
    private const float StepOutHeight = 0.2f;

    private bool leftPlayerForward;
    private bool leftPlayerBack;
    private bool rightPlayerForward;
    private bool rightPlayerBack;

    public Transform LeftSeatTrans { get; private set; }

    public Transform RightSeatTrans { get; private set; }

    /// <summary>Where the players stood when they got in, and are put back.</summary>
    [NotASetting]
    public Vector3 LeftPlayerTakeBoatPos { get; private set; }

    [NotASetting]
    public Vector3 RightPlayerTakeBoatPos { get; private set; }

    public bool IsLeftPlayerInBoat { get; private set; }

    public bool IsRightPlayerInBoat { get; private set; }

    /// <summary>The player has one of the two seats.</summary>
    public bool IsSelfBoat { get; private set; }

    /// <summary>This client moves the boat for everybody.</summary>
    public bool IsSelfController => IsSelfBoat && boatData.LeaderPlayerUid == OwnUid;

    private static SceneParkController? Park => SceneMan.Instance.GetCurrentSceneController<SceneParkController>();

    public void PlayerGetInBoat(Player? player, bool rightSide)
    {
        if (player is null) return;
        if (rightSide) (RightPlayerTakeBoatPos, IsRightPlayerInBoat) = (player.Transform.Position, true);
        else (LeftPlayerTakeBoatPos, IsLeftPlayerInBoat) = (player.Transform.Position, true);
        player.SetControllerEnabled(false, this);
        player.SitDown(rightSide ? RightSeatTrans : LeftSeatTrans);
        player.GetInBoat(this);
        if (player is SelfPlayer self) BeginOwnRide(self);
        else if (IsSelfBoat) Park?.AddPlayerVoiceBanner([player]);
    }

    public void PlayerGetOutBoat(Player? player, bool rightSide)
    {
        if (player is null) return;
        player.SetControllerEnabled(true, this);
        player.GetUp((rightSide ? RightPlayerTakeBoatPos : LeftPlayerTakeBoatPos) + Vector3.UnitY * StepOutHeight);
        player.GetOutBoat();
        if (player is SelfPlayer self) EndOwnRide(self);
    }

    public void OnPlayerOperatorUpdate(SCBoatOperatePush.Types.Data opData)
    {
        if (!IsBoating) return;
        if (opData.PlayerUid == boatData.LeftPlayerUid) Press(opData, ref leftPlayerForward, ref leftPlayerBack);
        else if (opData.PlayerUid == boatData.RightPlayerUid) Press(opData, ref rightPlayerForward, ref rightPlayerBack);
    }

    private static void Press(SCBoatOperatePush.Types.Data opData, ref bool forward, ref bool back)
    {
        if (opData.Opcode == EOpCode.Forward) forward = opData.IsPressed;
        else if (opData.Opcode == EOpCode.Backward) back = opData.IsPressed;
    }

    private void Board(DefProto.Boat news)
    {
        (boatData.LeftPlayerUid, boatData.RightPlayerUid) = (news.Players[0], news.Players[1]);
        IsSelfBoat = news.Players.Contains(OwnUid);
        // Who sank it the last time has nothing to do with this crew.
        SetDeathInfo(0);
        var (left, right) =
            (GameManager.Instance.GetPlayer(boatData.LeftPlayerUid), GameManager.Instance.GetPlayer(boatData.RightPlayerUid));
        PlayerGetInBoat(left, rightSide: false);
        PlayerGetInBoat(right, rightSide: true);
        if (IsSelfBoat)
        {
            Player?[] crew = [left, right];
            Park?.EnterFacilityVoice(
                news.ChannelUid, crew.OfType<Player>().ToDictionary(player => player.playerData.uid, player => player.playerData), true);
            EventDispatcher.Instance.DispatchEvent(
                EventType.ParkGuideFacilityState, FacilityType.Tboat, ParkGuide.Types.FacilityRecordType.FrtPlayed);
        }
        StartBoating();
    }

    private void Empty()
    {
        var wasOwn = IsSelfBoat;
        PlayerGetOutBoat(GameManager.Instance.GetPlayer(boatData.LeftPlayerUid), rightSide: false);
        PlayerGetOutBoat(GameManager.Instance.GetPlayer(boatData.RightPlayerUid), rightSide: true);
        if (wasOwn) EventDispatcher.Instance.DispatchEvent(EventType.OnSelfQuitBoat);
        EventDispatcher.Instance.DispatchEvent(EventType.OnQuitBoat, ID);
        QuitBoating();
    }

    private void BeginOwnRide(SelfPlayer self)
    {
        GameManager.Instance.EndGuide();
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

    private void EndOwnRide(SelfPlayer self)
    {
        SeaSwellAudio?.Stop();
        CameraController.Instance?.ResetCameraDistance();
        // As they set out: with the boats before them, and abreast of the friend. Residents come to their side, not before the camera.
        var ahead = Vector3.Transform(Vector3.UnitZ, originRot);
        self.ForceSetRotation(Angle.YawOf(ahead));
        CameraController.Instance?.SetCameraBoatingView(ahead);
        Park?.ExitFacilityVoice();
        if (Sea is { } sea) sea.SelfBoat = null;
        GameManager.Instance.EndTask(this);
        GameManager.Instance.mainUI?.ForceUpdateCpPetUI();
    }

    /// <summary>Seats those who were told to sit here before they came.</summary>
    private void OnPlayerJoinScene(List<Player> players)
    {
        if (!IsBoating) return;
        foreach (var player in players)
        {
            if (player.playerData.uid == boatData.LeftPlayerUid && !IsLeftPlayerInBoat) PlayerGetInBoat(player, rightSide: false);
            if (player.playerData.uid == boatData.RightPlayerUid && !IsRightPlayerInBoat) PlayerGetInBoat(player, rightSide: true);
        }
    }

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
