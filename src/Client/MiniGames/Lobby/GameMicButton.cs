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
        var hasOthers = lobby?.Players.Any(player => player.IsAi == 0 && player.User?.Uid != DataManager.Instance.uid) == true;
        button.IsActive = hasOthers;
        if (hasOthers) GameTalk.Instance.Join(lobby!.GameData.HouseUid);
        on.IsActive = GameTalk.IsMicOn;
        off.IsActive = !GameTalk.IsMicOn;
    }
}
