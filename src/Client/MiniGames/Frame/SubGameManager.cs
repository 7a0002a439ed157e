namespace Client;

/// <summary>Loads and runs one mini-game at a time, and does what all mini-games have in common.</summary>
public sealed partial class SubGameManager : SingletonPersistent<SubGameManager>
{
    private SubGameBase? subGame;
    private bool returnsToLobby;

    public int CurrentSubGameId => subGame?.GameId ?? 0;

    public SubGameType CurrentSubGameType => subGame?.GameType ?? SubGameType.None;

    public string CurrentSubGameName => subGame?.GameName ?? "";

    public SubGameBase? GetCurrentSubGame() => subGame;

    public T? GetCurrentSubGame<T>() where T : SubGameBase => subGame as T;

    public void ClearCurrentScene()
    {
        if (subGame is null) return;
        subGame.End();
        subGame = null;
    }

    /// <summary>Returns to the lobby. If the window for private messages is open, waits until the player has closed it.</summary>
    public void ReturnToLobby()
    {
        returnsToLobby = UISocialize.Current is not null;
        if (!returnsToLobby) App.QuitToGameEntry();
    }

    /// <summary>Shows a message, and returns to the lobby when the player closes it.</summary>
    public void NoticeAndQuit(string message) => UIManager.Instance.ShowMsgBox(message, "确定", _ => App.QuitToGameEntry());

    public override void OnClear()
    {
        UnsubscribeFromEvents();
        AutoStatic<IOnClear>.ClearAll(keepHandleBySelf: true);
        AutoStatic<IClearable>.ClearAll(keepHandleBySelf: true);
    }

    protected override void OnFrame()
    {
        subGame?.Step(World.Time.Delta);
        if (returnsToLobby) ReturnToLobby();
        // Invitations may appear over the result of a round, but not over a question or private messages.
        var front = UIRoot.Front?.Object.Parent;
        if (subGame is not null && !FormTeamDataManager.Instance.IsInGame && (front is null || front == UIRoot.Instance.m_Pop))
            LobbyInvitationPopup.ShowNextInvitation();
    }
}
