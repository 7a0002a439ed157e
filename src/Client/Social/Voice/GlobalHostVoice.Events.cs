namespace Client;

/// <summary>Updates the contest host's portrait and the voices on the stage when players come and go, or a contest changes.</summary>
public sealed partial class GlobalHostVoice
{
    private void AddListeners()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<bool>(EventType.GlobalVoiceChange, OnGlobalVoice);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersJoin);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayersExit);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        events.AddListener<long, long>(EventType.HostPlayerUpdate, OnHostChanged);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        events.AddListener(EventType.SelfEnterStage, OnSelfEnterStage);
        events.AddListener(EventType.SelfExitStage, OnSelfExitStage);
        events.AddListener<List<long>, List<long>>(EventType.StagePlayerChange, OnStagePlayersChange);
    }

    private void OnEnterScene(SceneType lastScene)
    {
        Object.IsActive = true;
        if (Here == SceneType.StageScene) EnterStageScene();
        else OnGlobalVoice(Data.enableGlobalVoice);
    }

    private void OnExitScene(SceneType nextScene)
    {
        if (Here == SceneType.StageScene) ExitStageScene();
        else OnGlobalVoice(false);
        // Assume that there is no broadcast, until the server sends the state for the next scene.
        Data.enableGlobalVoice = false;
        hostHeadObj.IsActive = globalVoiceNoticeObj.IsActive = false;
        Object.IsActive = false;
    }

    private void OnActivityStateChanged(ActivityState last)
    {
        if (last == ActivityState.Start && Data.activityState == ActivityState.Gaming)
        {
            if (IsHost) hostHeadObj.IsActive = false;
            globalVoiceNoticeObj.IsActive = false;
        }
        else if (last == ActivityState.Unknown && IsIdle && IsHost && Here == SceneType.MainScene)
        {
            HostShowHostHead(false);
        }
    }

    private void OnPlayersJoin(List<Player> players)
    {
        if (!IsHost && hostHeadObj.IsActive && players.Exists(player => player.playerData.uid == Data.hostUID))
            PlayerShowHostHead(hostPlayerAudioAvailable);
    }

    private void OnPlayersExit(List<Player> players)
    {
        foreach (var player in players) RemoveStagePlayer(player.playerData.uid);
        if (IsHost || !hostHeadObj.IsActive || !players.Exists(player => player.playerData.uid == Data.hostUID)) return;
        hostHeadButton.IsInteractable = hostHeadMic.Object.IsActive = hostWave.IsActive = false;
    }

    /// <summary>Shows the broadcast button to the new contest host, and hides it from the previous one.</summary>
    private void OnHostChanged(long before, long now)
    {
        if (Here == SceneType.MainScene && !enalbeGlobalVoice && !listensToMain) hostHeadObj.IsActive = false;
        // Compare the uids, because the player's role is updated only after this event.
        if (now == Data.uid && Here == SceneType.MainScene && IsIdle) HostShowHostHead(false);
    }

    private void OnAvatarChanged(RoleData role)
    {
        if (role.uid != Data.hostUID) return;
        hostNameText.Value = role.nick_name;
        Util.ShowHeadPic(hostHeadImg, role.avatar);
    }
}
