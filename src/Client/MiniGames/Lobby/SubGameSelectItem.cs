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
        // The ranked mode has no scene of its own to be called after.
        gameName.Value = SceneMan.SceneTypeToUName(SubGameManager.GetSubGameSceneType((long)game)) is { Length: > 0 } name ? name : "CP排位赛";
    }

    public void OnClick() => SubGameTour.GoTo(game);
}
