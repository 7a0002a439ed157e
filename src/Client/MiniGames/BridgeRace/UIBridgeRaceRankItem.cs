/*
 * Keeps a list of ranking rows in step with the ranks from the server. ShowRanking copies the
 * template for missing rows, refreshes each row and destroys the surplus. Subclasses only lay out
 * the names and backgrounds in ShowTeam, which runs when a row gets a different team.
 */
using Rank = DefProto.BridgeRace.Types.Rank;
using Record = DefProto.BridgeRace.Types.Player;

namespace Client;

/// <summary>A row in a ranking of the bridge race. It shows a team's rank, names and score.</summary>
public abstract class UIBridgeRaceRankItem : Component
{
    public SceneObject ndRank1;
    public SceneObject ndRank2;
    public SceneObject ndRank3;
    public SceneObject ndRank;
    public Text textRank;
    public Text textScore;

    private int shownTeamId;

    /// <summary>Shows a ranking. Rows are created, reused and removed as needed.</summary>
    /// <param name="getMembers">Returns the members of a team.</param>
    internal static void ShowRanking<T>(List<T> rows, T template, SceneObject parent, List<Rank> ranks, Func<int, List<Record>> getMembers)
        where T : UIBridgeRaceRankItem
    {
        for (var i = 0; i < ranks.Count; i++)
        {
            if (i == rows.Count)
            {
                // The copy is switched on explicitly, because the template may be hidden.
                var rowObject = template.Object.CopyTo(parent);
                rowObject.IsActive = true;
                rows.Add(rowObject.Get<T>()!);
            }
            rows[i].ShowRankedTeam(ranks[i].Rank_, ranks[i].TeamId, ranks[i].Point, getMembers);
        }
        // Runs backwards, so that removing a row doesn't shift those still to be checked.
        for (var i = rows.Count - 1; i >= ranks.Count; i--)
        {
            Util.DestroySceneObject(rows[i]);
            rows.RemoveAt(i);
        }
    }

    private void ShowRankedTeam(int rank, int teamID, long score, Func<int, List<Record>> getMembers)
    {
        ndRank1.IsActive = rank == 1;
        ndRank2.IsActive = rank == 2;
        ndRank3.IsActive = rank == 3;
        ndRank.IsActive = rank is < 1 or > 3;
        if (ndRank.IsActive) textRank.Value = rank.ToString();
        textScore.Value = score.ToString();
        // Rank and score change often, but the names are only redrawn for another team. Without
        // exactly two members the team isn't remembered, so the next ranking tries again.
        if (teamID == shownTeamId || getMembers(teamID) is not [var firstPlayer, var secondPlayer]) return;
        shownTeamId = teamID;
        var own = DataManager.Instance.uid;
        ShowTeam(firstPlayer, secondPlayer, firstPlayer.Id == own || secondPlayer.Id == own);
    }

    private protected abstract void ShowTeam(Record firstPlayer, Record secondPlayer, bool isOwnTeam);
}
