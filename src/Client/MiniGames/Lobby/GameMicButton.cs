namespace Client;

/// <summary>Switches the player's microphone for those they play with. It is there while somebody could hear it.</summary>
public sealed class GameMicButton : Component
{
    public SceneObject button;
    public SceneObject on;
    public SceneObject off;

    public void OnClickMic()
    {
        GameTalk.Instance.SwitchMic();
        RtcManager.Instance.TryMicrophone(() =>
        {
            if (GameTalk.IsMicOn) GameTalk.Instance.SwitchMic();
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
        var others = lobby?.Players.Where(player => player.IsAi == 0).Select(player => player.User?.Uid ?? 0)
            .Concat(lobby.WatcherUids)
            .Where(uid => uid != DataManager.Instance.uid).ToList() ?? [];
        button.IsActive = others.Count > 0;
        if (others.Count > 0) GameTalk.Instance.Join(lobby!.GameData.HouseUid, others);
        on.IsActive = GameTalk.IsMicOn;
        off.IsActive = !GameTalk.IsMicOn;
    }
}
