/*
 * Lists the final ranking when it opens and answers the server when it closes. OnOpened takes the
 * ranks and members from the current race, and ShowTeams can also be called directly with other
 * data. Closing by any route ends in OnClosed, which reports to the server and puts the main
 * screen into its waiting state.
 */
using Rank = DefProto.BridgeRace.Types.Rank;
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>The window that shows the result of the bridge race.</summary>
public sealed class UIBridgeRaceResultPop : UIPopWindow
{
    public UIBridgeRaceResultPopRankItem itemTemplate;
    public SceneObject listParent;
    public Text title;

    private readonly List<UIBridgeRaceResultPopRankItem> itemList = [];

    private static SubGameBridgeRace? subGameMode => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // Only serves as the source for copies, so it must not appear as a row itself.
        itemTemplate.Object.IsActive = false;
        if (subGameMode is { rankList: { } ranks } game) ShowTeams(ranks, game.GetPlayerGameDataWithTeamID);
        if (subGameMode?.IsSpectator() == true)
        {
            // Spectators neither win nor lose, so this replaces the outcome and the title.
            Get<RoundEnding>()!.Show(RoundEnding.Outcome.Even);
            title.Value = "比赛结束";
        }
    }

    public void OnClickReturn() => Close();

    /// <summary>Tells the server that the player has seen the result.</summary>
    public override void OnClosed()
    {
        base.OnClosed();
        if (subGameMode is not { } game) return;
        GameService.Instance.BridgeRaceAgain(false);
        game.mainUI?.ShowAgainWaiting();
    }

    public void ShowTeams(List<Rank> ranks, Func<int, List<Record>> getMembers) =>
        UIBridgeRaceRankItem.ShowRanking(itemList, itemTemplate, listParent, ranks, getMembers);
}
