/*
 * Plays out the end of a barrel game. ShowResult picks the offline, team or duel ending. If the
 * trap was hit, StartFlight launches the head mount, Fly moves it each frame and Land brings it to
 * rest. AnnounceAnimationEnd has to run once the local player's result is over, because
 * PopUpBucketControl waits for it to let them move. It is called by Land after a flight, and
 * directly by the endings without one.
 */
using DefProto;

namespace Client;

/// <summary>Shows the result of a barrel game. If a sword hits the trap, the puppet or player in the barrel flies up.</summary>
public sealed partial class PopUpBucketItem
{
    /// <summary>
    /// With Fall at 10, a start speed of 12 rises for 1.2 seconds to a height of about 7.2.
    /// </summary>
    private const float ConfrontSpeed = 12;
    /// <summary>
    /// Rises for 5 seconds to a height of about 125.
    /// </summary>
    private const float TogetherSpeed = 50;
    private const float Fall = 10;
    private const float Drift = 1;
    private const float ResultTime = 2;
    private const float LaughTime = 4;

    private bool m_IsStartMoveUp;
    /// <summary>
    /// Set once a team flight begins to fall. From then on the player also drifts sideways towards
    /// their landing place.
    /// </summary>
    private bool m_MtpopUpBucketDown;
    /// <summary>
    /// Whether the local player took part in the game that this flight belongs to. Spectators see
    /// the flight but keep their own camera and controls.
    /// </summary>
    private bool m_IsSelfWaiting;
    private float m_RecordSpeed;
    /// <summary>
    /// A copy of the mode, because ShowResult clears the recorded state while the flight goes on.
    /// </summary>
    private ModelType m_PlayType;

    private float m_StartSpeed => m_PlayType == ModelType.MtpopUpBucket1 ? ConfrontSpeed : TogetherSpeed;

    protected override void OnFrame()
    {
        if (m_IsStartMoveUp) Fly(World.Time.Delta);
    }

    private static string Name(long playerUid) => GameManager.Instance.GetPlayer(playerUid)?.playerData.nick_name ?? "";

    private static bool IsInScene(long uid) => GameManager.Instance.GetPlayer(uid) is not null;

    private static void AnnounceAnimationEnd()
    {
        // Clear the flag before the event, so that listeners already see the animation as
        // finished.
        ParkDataManager.Instance.PopUpBucketIsAnimation = false;
        EventDispatcher.Instance.DispatchEvent(EventType.ParkPopUpBucketAnimationCompleted, true);
    }

    private void ShowResult(PopUpBucketState state, bool isSelfPlaying)
    {
        // A player who went offline takes priority over the mode, because the game can't end
        // normally.
        if (state.Result.Offline) ShowOfflineResult(state, isSelfPlaying);
        else if (state.ModelType == ModelType.MtpopUpBucket2) ShowTeamResult(state, isSelfPlaying);
        else if (state.Result.TriggerPlayerId != 0) ShowDuelResult(state, isSelfPlaying);
        m_RecordPopUpBucketState = null;
        foreach (var sword in m_Swords) sword.IsActive = false;
        // Comes last, because TrackPlay reads this flag to report who started the game.
        ParkDataManager.Instance.SelfIsPopUpBucketFounder = false;
    }

    private void ShowOfflineResult(PopUpBucketState state, bool isSelfPlaying)
    {
        if (isSelfPlaying)
        {
            if (state.Result.TriggerPlayerId == 0) Util.ShowFlyText("对方玩家已掉线");
            Control?.ExitFacilityVoice();
            GameManager.Instance.selfPlayer?.SetCollisionsEnabled(true, this);
            AnnounceAnimationEnd();
        }
        // Runs for spectators too, so that nobody is left at the barrel on their screens.
        foreach (var uid in state.PlayerId.Values) ResetPlayerPosition(uid);
    }

    private void ShowTeamResult(PopUpBucketState state, bool isSelfPlaying)
    {
        var trigger = state.Result.TriggerPlayerId;
        // Without a trigger, the team has won, and the player who was to choose next counts as the
        // one who made the rescue.
        var picker = trigger != 0 ? trigger : state.NextPlayerId;
        var other = state.PlayerId.Values.FirstOrDefault(uid => uid != picker);
        // Both players are needed for the scene. If one has left, there is no message, flight or
        // climb out of the barrel.
        if (IsInScene(picker) && IsInScene(other))
        {
            if (isSelfPlaying)
                Util.ShowFlyText(
                    trigger != 0 ? $"{Name(picker)}触发了机关，可怜的{Name(other)}飞的好高！" : $"{Name(picker)}真是慧眼如炬！成功将{Name(other)}桶中救了出来！",
                    ResultTime);
            if (trigger != 0) StartFlight(state, isSelfPlaying);
            else MovePlayerOutOfBarrel();
        }
        if (!isSelfPlaying) return;
        // Land announces the end after a flight. Without a flight, nothing else would, and the
        // player would stay held in place.
        if (!m_IsStartMoveUp) AnnounceAnimationEnd();
        TrackPlay(state, ("result", trigger == 0 ? "1" : "0"));
    }

    private void ShowDuelResult(PopUpBucketState state, bool isSelfPlaying)
    {
        // The puppet flies even if the loser has left the scene. Only the messages and the hammer
        // effect need them.
        StartFlight(state, isSelfPlaying);
        if (GameManager.Instance.GetPlayer(state.Result.TriggerPlayerId) is not { } loser) return;
        if (isSelfPlaying)
        {
            Util.ShowFlyText($"{loser.playerData.nick_name}触发了机关，人偶飞的好高！", ResultTime);
            var winner = state.PlayerId.Values.FirstOrDefault(uid => uid != loser.playerData.uid);
            if (IsInScene(winner)) Util.ShowFlyText($"{Name(winner)}赢啦！", LaughTime);
            TrackPlay(state);
        }
        PropsManager.ShowHammerEffect(loser);
    }

    private static void TrackPlay(PopUpBucketState state, params ReadOnlySpan<(string Key, string Value)> extraValues)
    {
        var self = DataManager.Instance.uid;
        // The uid of the other player, or 0 if there is none.
        var together = state.PlayerId.Values.LastOrDefault(uid => uid != self);
        var report = new Dictionary<string, string>
        {
            ["game_type"] = "TpopUpBucket" + ((int)state.ModelType).ToString(),
            ["together_uid"] = together.ToString(),
            ["start_uid"] = (ParkDataManager.Instance.SelfIsPopUpBucketFounder ? self : together).ToString(),
            ["cost"] = ParkDataManager.Instance.GetPopupBucketPrice().ToString(),
            ["room_id"] = state.ChannelUid,
        };
        foreach (var (key, value) in extraValues) report[key] = value;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_PARK_PLAY, report);
    }

    private void StartFlight(PopUpBucketState state, bool isSelfPlaying)
    {
        // Set the mode before m_StartSpeed is read below, because the speed depends on it.
        m_PlayType = state.ModelType;
        foreach (var uid in state.PlayerId.Values) GameManager.Instance.GetPlayer(uid)?.Laugh(LaughTime);
        (m_RecordSpeed, m_IsStartMoveUp, m_MtpopUpBucketDown, m_IsSelfWaiting) = (m_StartSpeed, true, false, isSelfPlaying);
        m_PopSound.Play();
        if (isSelfPlaying) CameraController.Instance?.FollowFlyingObject(m_HeadParentTrans);
    }

    private void Fly(float deltaSeconds)
    {
        var mount = m_HeadParentTrans.Transform;
        // Gravity changes the speed before the step. At a speed of 12 and 0.1 seconds, the speed
        // becomes 11 and the step 1.1.
        m_RecordSpeed -= Fall * deltaSeconds;
        var step = new Vector3(0, m_RecordSpeed * deltaSeconds, 0);
        // In a team flight, the drift waits for the highest point, where the speed turns negative.
        if (m_PlayType == ModelType.MtpopUpBucket2 && m_RecordSpeed < 0)
        {
            m_MtpopUpBucketDown = true;
            if (m_InMiddlePlayer == 0 || !IsInScene(m_InMiddlePlayer))
            {
                if (m_IsSelfWaiting) Util.ShowFlyText("玩家已掉线");
                // The player in the barrel has left the park, so end the flight at once.
                mount.LocalPosition = default;
            }
        }
        if (m_MtpopUpBucketDown)
        {
            var offset = m_Transform[m_InMiddlePlayerIndex].Transform.Position - mount.Position;
            // Uses only the sign of the distance, so the drift is 1 per second on each axis,
            // however far away the landing place is.
            step += new Vector3(MathF.Sign(offset.X), 0, MathF.Sign(offset.Z)) * (Drift * deltaSeconds);
        }
        mount.Position += step;
        // The mount rests at a local height of 0, so reaching or passing it ends the flight.
        if (mount.LocalPosition.Y <= 0) Land();
    }

    /// <summary>Ends the flight. The local player can move again if they took part in the game.</summary>
    private void Land()
    {
        m_IsStartMoveUp = false;
        if (m_PlayType == ModelType.MtpopUpBucket2) MovePlayerOutOfBarrel();
        else if (m_RecordPopUpBucketState is { PlayerId.Count: > 0, ModelType: not ModelType.MtpopUpBucket1 }) m_HeadTrans.IsActive = false;
        // The last step usually goes below the resting height, so put the mount back exactly.
        m_HeadParentTrans.Transform.LocalPosition = default;
        if (m_IsSelfWaiting)
        {
            CameraController.Instance?.StopFollowingFlyingObject();
            ShowBothPlayers();
            // Leads to RestSelfFreeze, which ends the player's task unless another game is already
            // running.
            AnnounceAnimationEnd();
        }
        m_IsSelfWaiting = false;
    }
}
