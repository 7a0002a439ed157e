namespace Client;

/// <summary>A row in the list of mini-games to choose from.</summary>
public sealed class SubGameSelectItem : Component
{
    public SubGameInfo icon;
    public Text gameName;

    private SubGameType game;

    public void SetData(SubGameType game)
    {
        this.game = game;
        icon._gameId = (int)game;
        gameName.Value = SubGameManager.GetGameName(game);
    }

    public void OnClick()
    {
        // GameManager exists only in the park, where it first checks whether the player may leave.
        if (GameManager.CheckNull()) SubGameNavigation.GoToLobby(game);
        else GameManager.Instance.LeaveScene(() => SubGameNavigation.GoToLobby(game));
    }
}
