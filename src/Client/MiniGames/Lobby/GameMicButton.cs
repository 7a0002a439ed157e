namespace Client;

/// <summary>The player's microphone button in a mini-game and its lobby. It is hidden if there is no one to talk to.</summary>
public sealed class GameMicButton : Component
{
    public SceneObject button;
    public SceneObject on;
    public SceneObject off;

    /// <summary>The names of the others who are speaking, and of spectators who can hear the player.</summary>
    public Text audience;

    /// <summary>The background of the names.</summary>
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
        var players = lobby?.Players.Where(player => player.IsAi == 0).Select(player => (player.User?.Nickname, player.User?.Uid ?? 0)) ?? [];
        List<(string? Name, long Uid)> watchers = [.. lobby?.Watchers.Zip(lobby.WatcherUids) ?? []];
        List<(string? Name, long Uid)> listeners = [.. players, .. watchers];
        // Only players and spectators of this lobby can talk to each other, so hide the button from everyone else.
        var others = listeners.Exists(listener => listener.Uid == own) ? listeners.FindAll(listener => listener.Uid != own) : [];
        button.IsActive = others.Count > 0;
        // Name the speakers, because during a round nothing else shows who they are.
        var speakers = others.FindAll(other => SubGameVoice.IsPlayerMicrophoneOn(other.Uid));
        audience.Value = $"{ListNames("🎤", speakers)} {ListNames("👂", [.. others.Intersect(watchers)])}".Trim();
        plate.IsActive = audience.Value.Length > 0;
        if (others.Count > 0) SubGameVoice.Instance.JoinLobbyVoiceRoom(lobby!.GameData.HouseUid, [.. others.Select(other => other.Uid)]);
        on.IsActive = SubGameVoice.IsMicOn;
        off.IsActive = !SubGameVoice.IsMicOn;
    }

    private static string ListNames(string symbol, List<(string? Name, long Uid)> people) =>
        people.Count > 0 ? symbol + string.Join('、', people.Select(person => person.Name)) : "";
}
