namespace Client;

/// <summary>One game that can be chosen.</summary>
public sealed class SubGameSelectItem : Component
{
    public SubGameInfo icon;
    public Text gameName;

    private SubGameType game;

    public void SetData(SubGameType game)
    {
        this.game = game;
        icon._gameId = (int)game;
        gameName.Value = SubGameManager.NameOf(game);
    }

    public void OnClick()
    {
        // In a lobby there is no world to leave.
        if (GameManager.CheckNull()) SubGameNavigation.GoTo(game);
        else GameManager.Instance.GoAway(() => SubGameNavigation.GoTo(game));
    }
}
