namespace Client;

/// <summary>A cabin of the Ferris wheel, with room for two riders.</summary>
[RunsAt(RunsAtAttribute.BeforeCamera)]
public sealed class FerrisWheelSeatMarkingItem : Component
{
    private const float CameraDistance = 4.4f;
    private const float LaughTime = 60;

    public SceneObject[] m_SeatTrans = [];

    /// <summary>The seat for someone who rides alone.</summary>
    public SceneObject? MiddleSeat;

    /// <summary>Where riders stand after the ride.</summary>
    public SceneObject? m_StartEndTrans;

    private List<long> m_PlayersList = [];
    private List<long> m_RecordLastPlayersList = [];
    private string m_ChannelUId = "";
    private bool m_IsInVoice;
    private bool m_IsForbiddenGuestVoice;
    private bool m_IsJoin;

    private static long OwnUid => DataManager.Instance.uid;

    private static SceneParkController? Park => SceneMan.Instance.GetCurrentSceneController<SceneParkController>();

    /// <summary>Updates the riders in this cabin.</summary>
    /// <param name="reseatAll">Whether to seat all riders again, even those who already have a seat.</param>
    public void GetOnWhell(List<long> riders, string voiceRoomId, bool reseatAll)
    {
        m_PlayersList = riders;
        m_ChannelUId = voiceRoomId;
        m_IsJoin = reseatAll;
        SetPlayerParent();
        m_RecordLastPlayersList = riders;
    }

    /// <summary>Removes all riders from this cabin.</summary>
    public void LeaveWhell()
    {
        if (m_PlayersList.Count == 0 && m_RecordLastPlayersList.Count == 0) return;
        GetOnWhell([], "", false);
    }

    private void SetPlayerParent()
    {
        if (m_PlayersList.Count > 2) return;
        var riders = new Dictionary<long, PlayerData>();
        for (var i = 0; i < m_PlayersList.Count; i++)
        {
            if (GameManager.Instance.GetPlayer(m_PlayersList[i]) is not { } rider) continue;
            if ((m_IsJoin || !m_RecordLastPlayersList.Contains(m_PlayersList[i]) || !rider.IsCarried) && i < m_SeatTrans.Length)
                Seat(rider, m_PlayersList.Count == 1 && MiddleSeat is { } middle ? middle : m_SeatTrans[i]);
            riders[m_PlayersList[i]] = rider.playerData;
        }
        if (m_PlayersList.Contains(OwnUid)) UpdateOwnRide(riders);
        foreach (var uid in m_RecordLastPlayersList)
        {
            if (m_PlayersList.Contains(uid)) continue;
            // Riders can't get off during the ride, so this rider has left the park.
            if (m_PlayersList.Contains(OwnUid)) GameManager.Instance.GetPlayer(uid)?.ShowLeftMessage();
            ResetPlayerPos(uid);
            if (uid != OwnUid) continue;
            ExitFacilityVoice();
            AllowVoiceChannel();
        }
    }

    public void ResetPlayerPos(long riderUid)
    {
        if (GameManager.Instance.GetPlayer(riderUid) is not { } rider) return;
        if (rider is SelfPlayer self)
        {
            self.SetCollisionsEnabled(true, this);
            CameraController.Instance?.ResetCameraDistance();
            GameManager.Instance.EndTask(this);
        }
        rider.GetUp(m_StartEndTrans?.Transform.Position);
    }

    public void ExitFacilityVoice()
    {
        if (!m_IsInVoice) return;
        Park?.ExitFacilityVoice();
        m_IsInVoice = false;
    }

    /// <summary>Leaves the voice room if the other rider in the player's cabin has left the park.</summary>
    public void OnPlayerExitScene(List<Player> players)
    {
        if (m_RecordLastPlayersList.Count > 1 && m_RecordLastPlayersList.Contains(OwnUid)
            && players.Exists(player => m_RecordLastPlayersList.Contains(player.playerData.uid))) ExitFacilityVoice();
    }

    /// <summary>Keeps the cabin upright while the wheel turns.</summary>
    protected override void OnAfterFrame() => Transform.Rotation = Transform.Parent?.Parent?.Rotation ?? Quaternion.Identity;

    private void Seat(Player rider, SceneObject seat)
    {
        var isGettingOn = !rider.IsCarried;
        rider.SitDown(seat.Transform);
        if (isGettingOn) rider.Laugh(LaughTime);
        if (rider is not SelfPlayer self) return;
        self.SetCollisionsEnabled(false, this);
        self.ForceSetPosition(default);
        GameManager.Instance.BeginTask(this, ScreenControls.Moving);
        // Show the rider's face, with the park in the background.
        CameraController.Instance?.SetCameraDistance(CameraDistance);
        if (!isGettingOn) return;
        CameraController.Instance?.LookForward(-Transform.Forward, 6);
        // Put the rider's figure on the seat at once. Otherwise, the camera would follow it through the cabin.
        self.avatarObject?.Get<AvatarObject>()?.Arrive();
    }

    private void UpdateOwnRide(Dictionary<long, PlayerData> riders)
    {
        if (riders.Count < 2)
        {
            ExitFacilityVoice();
            m_IsForbiddenGuestVoice = true;
            GuestVoiceManager.Instance.ForbiddenGuestVoice(true, this);
        }
        else if (!m_IsInVoice)
        {
            Park?.EnterFacilityVoice(m_ChannelUId, riders, true);
            m_IsInVoice = true;
        }
        GameManager.Instance.selfPlayer?.ClearTarget();
        Park?.CloseMap();
    }

    private void AllowVoiceChannel()
    {
        if (!m_IsForbiddenGuestVoice) return;
        m_IsForbiddenGuestVoice = false;
        GuestVoiceManager.Instance.ForbiddenGuestVoice(false, this);
    }
}
