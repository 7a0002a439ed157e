namespace Client;

/// <summary>After a round, shows which players still have to decide whether to play another one.</summary>
public sealed class AgainWaiting : Component
{
    public SceneObject panel;
    public Text words;

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, Show);
        Show();
    }

    private void Show()
    {
        var lobby = FormTeamDataManager.Instance;
        var undecidedNames = lobby is { IsSettlement: true, ParkourIsReady: true }
            ? lobby.GetHouseGameData()!.Players.Where(player => !player.IsReady).Select(player => player.User.Nickname).ToList()
            : [];
        panel.IsActive = undecidedNames.Count > 0;
        words.Value = $"等{string.Join("和", undecidedNames)}决定要不要再来一局……";
    }
}
