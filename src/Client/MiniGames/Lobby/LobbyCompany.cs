namespace Client;

/// <summary>Below the seats of a lobby: whom the player waits for, and the ways to ask a friend in and to go on to another game.</summary>
public sealed class LobbyCompany : Component
{
    public SceneObject wait;
    public Text waiting;
    public SceneObject invite;
    public SceneObject change;

    /// <summary>Whoever has waited for long begins without the others.</summary>
    public SceneObject goOn;

    public void OnClickGoOn() => GameService.Instance.OnCSHouseGameStart(null, RefusalTexts.TellOfLobby);

    public void OnClickInvite() => UIManager.Instance.OpenPopWindow(UIDef.UILobbyInvite);

    /// <summary>The friends who are here will be asked along.</summary>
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
        // Also where all seats are taken: who was put beside a stranger goes on with the friend at another table.
        invite.IsActive = change.IsActive && lobby.SelfIsInTeam;
        waiting.Value = isOpen && lobby.ParkourIsReady ? FindWaiting(lobby) : "";
        wait.IsActive = waiting.Value.Length > 0;
        goOn.IsActive = lobby.GetSelf() is { MayGoOn: true };
    }

    private static string FindWaiting(FormTeamDataManager lobby)
    {
        if (lobby.IsSearching) return "正在寻找对手……";
        var players = lobby.GetHouseGameData()?.Players ?? [];
        if (players.FirstOrDefault(player => !player.IsReady) is { } slow) return $"等待{slow.User.Nickname}准备";
        return !lobby.SelfIsMaster && players.FirstOrDefault(player => player.IsMaster) is { } master ? $"等待{master.User.Nickname}开始" : "";
    }
}
