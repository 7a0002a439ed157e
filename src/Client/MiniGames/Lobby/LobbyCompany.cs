namespace Client;

/// <summary>
/// The area below a lobby's seats. It shows who the player is waiting for, and has buttons for inviting players and changing the game.
/// </summary>
public sealed class LobbyCompany : Component
{
    public SceneObject wait;
    public Text waiting;
    public SceneObject invite;
    public SceneObject change;

    /// <summary>The button for starting the game without players who aren't ready. It appears after a long wait.</summary>
    public SceneObject goOn;

    public void OnClickGoOn() => GameService.Instance.OnCSHouseGameStart(null, RefusalTexts.ShowLobbyRefusal);

    public void OnClickInvite() => UIManager.Instance.OpenPopWindow(UIDef.UILobbyInvite);

    /// <summary>Opens the list of mini-games. When the player chooses one, the other players in this lobby are invited to it.</summary>
    public void OnClickChange() => UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect);

    protected override void OnStart()
    {
        EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, Show);
        Show();
    }

    private void Show()
    {
        var lobby = FormTeamDataManager.Instance;
        var isOpen = lobby is { IsInGame: false, IsSettlement: false };
        change.IsActive = isOpen && !lobby.IsSearching;
        // Show the button even if the lobby is full. If a friend accepts, the server can move both players to a new lobby.
        invite.IsActive = change.IsActive && lobby.SelfIsInTeam;
        waiting.Value = isOpen && lobby.ParkourIsReady ? GetWaitingText(lobby) : "";
        wait.IsActive = waiting.Value.Length > 0;
        goOn.IsActive = lobby.GetSelf() is { MayGoOn: true };
    }

    private static string GetWaitingText(FormTeamDataManager lobby)
    {
        if (lobby.IsSearching) return "正在寻找对手……";
        var players = lobby.GetHouseGameData()?.Players ?? [];
        if (players.FirstOrDefault(player => !player.IsReady) is { } slow) return $"等待{slow.User.Nickname}准备";
        return !lobby.SelfIsMaster && players.FirstOrDefault(player => player.IsMaster) is { } master ? $"等待{master.User.Nickname}开始" : "";
    }
}
