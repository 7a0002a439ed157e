namespace Client;

/// <summary>The player's microphone button in a mini-game and its lobby. It is hidden if there is no one to talk to.</summary>
public sealed class GameMicButton : Component
{
    public SceneObject button;
    public SceneObject on;
    public SceneObject off;

    /// <summary>The names of spectators who can hear the player.</summary>
    public Text audience;

    /// <summary>The background of the spectators' names.</summary>
    public SceneObject plate;

    public void OnClickMic()
    {
        SubGameVoice.Instance.ToggleMicrophone();
        RtcManager.Instance.VerifyMicrophone(() =>
        {
            if (SubGameVoice.IsMicOn) SubGameVoice.Instance.ToggleMicrophone();
            if (IsAlive) Show();
        });
        Show();
    }

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, Show);
        Show();
    }

    private void Show()
    {
        var lobby = FormTeamDataManager.Instance.GetHouseGameData();
        var own = DataManager.Instance.uid;
        var players = lobby?.Players.Where(player => player.IsAi == 0).Select(player => player.User?.Uid ?? 0) ?? [];
        List<long> listeners = [.. players, .. lobby?.WatcherUids ?? []];
        // Only players and spectators of this lobby can talk to each other, so hide the button from everyone else.
        List<long> others = listeners.Contains(own) ? listeners.FindAll(uid => uid != own) : [];
        button.IsActive = others.Count > 0;
        var watchers = lobby?.Watchers.Zip(lobby.WatcherUids).Where(watcher => watcher.Second != own).Select(watcher => watcher.First)
            .ToList() ?? [];
        plate.IsActive = others.Count > 0 && watchers.Count > 0;
        audience.Value = $"👂{string.Join('、', watchers)}";
        if (others.Count > 0) SubGameVoice.Instance.JoinLobbyVoiceRoom(lobby!.GameData.HouseUid, others);
        on.IsActive = SubGameVoice.IsMicOn;
        off.IsActive = !SubGameVoice.IsMicOn;
    }
}
