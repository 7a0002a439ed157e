/*
 * Sets up a duel in the scene and undoes that setup at its end. StartDuel places each player,
 * turns them to face each other, marks the arena with a flag and, for the player's own duel, takes
 * over the camera, controls and voice range before the panel opens. PlayerExitDuel reverses this
 * for one player, and RemoveDuelFlag clears the arena. Pausing and resuming, like beginning and
 * ending the task, must use the same owner object, which is this manager.
 */
using DefProto;

namespace Client;

/// <summary>Places the players of a duel opposite each other, and lets them move freely again afterwards.</summary>
public sealed partial class DuelDataManager
{
    private const float DuelVoiceRadius = 15;
    private const int PanelDelay = 600;

    private bool isVoiceRangeExtended;

    /// <summary>Lets a player move freely again after a duel.</summary>
    public void PlayerExitDuel(Player? player)
    {
        // Callers pass the result of a lookup or wait before calling, so the player may be null or
        // gone by now.
        if (!player.IsAlive()) return;
        if (player is SelfPlayer self) LeaveOwnDuel(self);
        else if (player is OtherPlayer other) other.SetLimitOptimizeState(false);
        player.playerTip?.HideDuelState();
        player.ContinueSyncWithService(this);
        player.IsInDuel = false;
    }

    public void CheckVoiceRoom()
    {
        if (GameManager.Instance.selfPlayer is not null && !VoiceRoomManager.Instance.IsInVoiceMainRoom)
            TryJoinOtherPlayerVoiceRoom(OtherUid);
    }

    public void TryJoinOtherPlayerVoiceRoom(long playerUid)
    {
        var data = DataManager.Instance;
        // A ban in either direction prevents the request.
        if (!data.byBanList.Contains(playerUid) && !data.banList.Contains(playerUid))
            GuestVoiceManager.Instance.RequestJoinGuestRoom(null, playerUid, false, true);
    }

    private void LeaveOwnDuel(SelfPlayer self)
    {
        GameManager.Instance.EndTask(this);
        CameraController.Instance?.LookForward(self.Transform.Forward, 30);
        CameraController.Instance?.EndWatchDuel();
        SetVoiceRangeExtended(false);
    }

    /// <summary>Extends the range of the voice channel during a duel, because the two players stand far apart.</summary>
    private void SetVoiceRangeExtended(bool isExtended)
    {
        // The radius changes only when the state does, so leaving a duel twice doesn't restore it
        // twice.
        if (isVoiceRangeExtended == isExtended) return;
        isVoiceRangeExtended = isExtended;
        var voices = GuestVoiceManager.Instance;
        if (isExtended)
        {
            voices.ChangeExitChannelRadius(DuelVoiceRadius);
            voices.ChangeExitPlayerChannelRadius(DuelVoiceRadius);
        }
        else
        {
            voices.RecoverExitChannelRadius();
            voices.RecoverExitPlayerExitChannelRadius();
        }
    }

    private void StartDuel(SCDuelStatePush push, bool isSelfDuel)
    {
        var players = new List<Player>();
        foreach (var (uid, record) in push.Players)
        {
            if (GameManager.Instance.GetPlayer(uid) is not { } player) continue;
            PlaceDuellist(player, record, isSelfDuel);
            players.Add(player);
            EventDispatcher.Instance.DispatchEvent(EventType.DuelStart, uid);
        }
        // Facing and the flag need both positions, so they come after the loop. They are skipped
        // if a player isn't in the scene.
        if (players is [var first, var second])
        {
            first.Face(second.Transform.Position);
            second.Face(first.Transform.Position);
            AddDuelFlag(push.GameId, first.Transform.Position, second.Transform.Position);
        }
        if (isSelfDuel) EnterOwnDuel(push, players);
    }

    private void PlaceDuellist(Player player, SCDuelStatePush.Types.Player duellistData, bool isSelfDuel)
    {
        // Synchronisation stops before the move, so that position updates don't compete with the
        // duel position. PlayerExitDuel resumes it.
        player.PauseSyncWithService(this);
        player.ForceSetPosition(duellistData.Position);
        player.IsInDuel = true;
        if (player is OtherPlayer other)
        {
            other.SetLimitOptimizeState(true);
        }
        else
        {
            SetVoiceRangeExtended(true);
        }
        if (!isSelfDuel) player.playerTip?.ShowDuelState(duellistData.Coin, duellistData.BalloonCount);
    }

    private void AddDuelFlag(long gameId, Vector3 firstPosition, Vector3 secondPosition)
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/NewUI/Duel/Prefabs/DuelFlag.prefab") is not { } flag) return;
        var offset = firstPosition - secondPosition;
        flag.Transform.Position = (firstPosition + secondPosition) / 2;
        // The scale follows the distance on all three axes: players 10 apart give a scale of 9.
        flag.Transform.LocalScale = new Vector3(0.9f * offset.Length());
        flag.Transform.Rotation = Angle.Look(Vector3.Transform(Maths.Normalize(offset), Angle.YawToRotation(90)));
        // An older flag with the same ID has to go first, because overwriting its entry would
        // leave it in the scene with nothing to remove it.
        RemoveDuelFlag(gameId);
        duelArenas[gameId] = flag;
    }

    private void RemoveDuelFlag(long gameId)
    {
        if (duelArenas.Remove(gameId, out var flag)) Util.DestroySceneObject(flag);
    }

    private void EnterOwnDuel(SCDuelStatePush push, List<Player> players)
    {
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("track_name", "duel"));
        if (players is [var first, var second] && GameManager.Instance.selfPlayer is { } self)
            ShowDuelFromSide(self, first == self ? second : first);
        // The end time and coin limit are stored before the panel opens, which happens 600
        // milliseconds later.
        DuelEndTimeStamp = push.EndTimestamp;
        MaxCoin = push.MaxCoin;
        GameManager.Instance.CloseOperation();
        GameManager.Instance.BeginTask(this, ScreenControls.All | ScreenControls.Card);
        CheckVoiceRoom();
        GameManager.Instance.selfPlayer?.RunAfter(PanelDelay, () => OpenDuelPanel(push.GameId));
    }

    private static void ShowDuelFromSide(SelfPlayer self, Player opponent)
    {
        var (ownPosition, opponentPosition) = (self.Transform.Position, opponent.Transform.Position);
        var view = Vector3.Transform(Maths.Normalize(opponentPosition - ownPosition), Angle.YawToRotation(90));
        // The camera stands beside the midpoint, at a right angle to the line between the players.
        // For players at (0, 0, 0) and (0, 0, 10), the eye is 6.5 to one side of (0, 0, 5) and 2.5
        // up, equally far from both.
        var eye = (ownPosition + opponentPosition) / 2 - view * 6.5f + new Vector3(0, 2.5f, 0);
        // Obstacles fade out only in front of one player. Choose the opponent if a tree, for example, hides only them.
        CameraController.Instance?.WatchDuel(
            eye, view, 0.5f, IsHidden(opponentPosition) && !IsHidden(ownPosition) ? opponent.Object : self.Object);

        // Tests the line from the camera to a point 1 above the position, so that the ground at
        // the player's feet isn't the target.
        bool IsHidden(Vector3 position) =>
            self.HasObstacle(eye, position + Vector3.UnitY - eye, Vector3.Distance(eye, position + Vector3.UnitY));
    }

    /// <summary>
    /// Finish resets DuelGameID to 0, so a delayed call for a finished duel fails the first test.
    /// The last test prevents a second panel.
    /// </summary>
    private void OpenDuelPanel(long gameId)
    {
        // The duel may already be over, or the player may have left the scene.
        if (DuelGameID != gameId || GameManager.Instance.selfPlayer is not { IsInDuel: true } || duelPanel.IsAlive()) return;
        UIManager.Instance.OpenLevelWindow(UIDef.UIDuelPanel, window =>
        {
            duelPanel = window as UIDuelPanel;
            duelPanel?.UpdateState();
            duelPanel?.ShowSkillPanel();
        });
    }
}
