/*
 * Connects game events to the broadcast and stage code of GlobalHostVoice. OnStart calls
 * AddListeners first, then OnEnterScene itself if a scene is already current. Entering and leaving
 * a scene branch on Here, because the stage scene has performers and the main scene has the host's
 * broadcast. Whether hostHeadObj is active also serves as state: the handlers for arriving and
 * leaving players change the portrait only while it is shown.
 */
namespace Client;

/// <summary>Updates the contest host's portrait and the voices on the stage when players or contests change.</summary>
public sealed partial class GlobalHostVoice
{
    private void AddListeners()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<bool>(EventType.GlobalVoiceChange, OnBroadcastChanged);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersEnteredScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayersLeftScene);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        events.AddListener<long, long>(EventType.HostPlayerUpdate, OnContestHostChanged);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        events.AddListener(EventType.SelfEnterStage, OnPlayerSteppedOnStage);
        events.AddListener(EventType.SelfExitStage, OnPlayerLeftStage);
        events.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, OnPerformersChanged);
    }

    private void OnEnterScene(SceneType previousScene)
    {
        Object.IsActive = true;
        // OnBroadcastChanged returns at once outside MainScene, so other scenes start neither kind
        // of voice here.
        if (Here == SceneType.StageScene) EnterStageScene();
        else OnBroadcastChanged(Data.enableGlobalVoice);
    }

    private void OnExitScene(SceneType nextScene)
    {
        // Here must still be the scene that the player is leaving, because it decides which voices
        // are shut down.
        if (Here == SceneType.StageScene) ExitStageScene();
        else OnBroadcastChanged(false);
        // Assume that nothing is being broadcast in the next scene. The server sends the actual state later.
        Data.enableGlobalVoice = false;
        // This has to come after OnBroadcastChanged, which shows the portrait again to an idle
        // host.
        hostHeadObj.IsActive = globalVoiceNoticeObj.IsActive = false;
        Object.IsActive = false;
    }

    private void OnActivityStateChanged(ActivityState previousState)
    {
        if (previousState == ActivityState.Start && Data.activityState == ActivityState.Gaming)
        {
            if (IsHost) hostHeadObj.IsActive = false;
            globalVoiceNoticeObj.IsActive = false;
        }
        else if (previousState == ActivityState.Unknown && IsIdle && IsHost && Here == SceneType.MainScene)
        {
            HostShowHostHead(false);
        }
    }

    private void OnPlayersEnteredScene(List<Player> players)
    {
        // Redraws the portrait that was faded while the host was away, with the last known
        // microphone state.
        if (!IsHost && hostHeadObj.IsActive && players.Exists(player => player.playerData.uid == Data.hostUID))
            PlayerShowHostHead(hostPlayerAudioAvailable);
    }

    private void OnPlayersLeftScene(List<Player> players)
    {
        // Comes before the early return below, because performers must be removed even when no
        // portrait is shown.
        foreach (var player in players) RemovePerformer(player.playerData.uid);
        if (IsHost || !hostHeadObj.IsActive || !players.Exists(player => player.playerData.uid == Data.hostUID)) return;
        hostHeadButton.IsInteractable = hostHeadMic.Object.IsActive = hostWave.IsActive = false;
    }

    /// <summary>Shows the broadcast button to the new contest host, and hides it from the previous one.</summary>
    private void OnContestHostChanged(long previousHostUid, long newHostUid)
    {
        // Hides the portrait before the check below, so that a player who becomes host gets it
        // back. It stays visible during a broadcast or while listensToMain is set.
        if (Here == SceneType.MainScene && !enalbeGlobalVoice && !listensToMain) hostHeadObj.IsActive = false;
        // Compare the uids, because the player's role is updated only after this event.
        if (newHostUid == Data.uid && Here == SceneType.MainScene && IsIdle) HostShowHostHead(false);
    }

    private void OnAvatarChanged(RoleData role)
    {
        if (role.uid != Data.hostUID) return;
        hostNameText.Value = role.nick_name;
        Util.ShowHeadPic(hostHeadImg, role.avatar);
    }
}
