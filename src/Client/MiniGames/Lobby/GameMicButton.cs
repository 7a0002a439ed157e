namespace Client;

/// <summary>Switches the player's microphone for those they play with. It is there while somebody could hear it.</summary>
public sealed class GameMicButton : Component
{
    public SceneObject button;
    public SceneObject on;
    public SceneObject off;

    /// <summary>Who hears what is said, and doesn't play.</summary>
    public Text audience;

    /// <summary>What their names stand on.</summary>
    public SceneObject plate;

    public void OnClickMic()
    {
        SubGameVoice.Instance.SwitchMic();
        RtcManager.Instance.TryMicrophone(() =>
        {
            if (SubGameVoice.IsMicOn) SubGameVoice.Instance.SwitchMic();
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
        List<long> hearers = [.. players, .. lobby?.WatcherUids ?? []];
        // Who may not hear the others isn't heard either.
        List<long> others = hearers.Contains(own) ? hearers.FindAll(uid => uid != own) : [];
        button.IsActive = others.Count > 0;
        var watchers = lobby?.Watchers.Zip(lobby.WatcherUids).Where(one => one.Second != own).Select(one => one.First).ToList() ?? [];
        plate.IsActive = others.Count > 0 && watchers.Count > 0;
        audience.Value = $"👂{string.Join('、', watchers)}";
        if (others.Count > 0) SubGameVoice.Instance.Join(lobby!.GameData.HouseUid, others);
        on.IsActive = SubGameVoice.IsMicOn;
        off.IsActive = !SubGameVoice.IsMicOn;
    }
}
