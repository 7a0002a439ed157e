namespace Client;

/// <summary>Loads one mini-game at a time, runs it, and does what all of them have in common.</summary>
public sealed partial class SubGameManager : SingletonPersistent<SubGameManager>
{
    private SubGameBase? subGame;
    private bool goesHome;

    public int CurrentSubGameId => subGame?.GameId ?? 0;

    public SubGameType CurrentSubGameType => subGame?.GameType ?? SubGameType.None;

    public string CurrentSubGameName => subGame?.GameName ?? "";

    public SubGameBase? GetCurrentSubGame() => subGame;

    /// <summary>The running game, when it is of this kind.</summary>
    public T? GetCurrentSubGame<T>() where T : SubGameBase => subGame as T;

    public void ClearCurrentScene()
    {
        if (subGame is null) return;
        subGame.End();
        subGame = null;
    }

    /// <summary>The party is over for all: back to the lobby, but nobody is torn from a letter.</summary>
    public void GoHome()
    {
        goesHome = UISocialize.Current is not null;
        if (!goesHome) App.QuitToGameEntry();
    }

    /// <summary>Tells the player something that ends the game.</summary>
    public void NoticeAndQuit(string content) => UIManager.Instance.ShowMsgBox(content, "确定", _ => App.QuitToGameEntry());

    public override void OnClear()
    {
        StopListening();
        AutoStatic<IOnClear>.ClearAll(keepHandleBySelf: true);
        AutoStatic<IClearable>.ClearAll(keepHandleBySelf: true);
    }

    protected override void OnFrame()
    {
        subGame?.Step(World.Time.Delta);
        if (goesHome) GoHome();
        // Over a result, but over no question and no letter.
        var front = UIRoot.Front?.Object.Parent;
        if (subGame is not null && !FormTeamDataManager.Instance.IsInGame && (front is null || front == UIRoot.Instance.m_Pop))
            LobbyInvitationPopup.AskNext();
    }
}
