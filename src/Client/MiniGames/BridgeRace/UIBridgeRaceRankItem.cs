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

    private int showTeamID;

    /// <summary>Shows a ranking. Rows are created, reused and removed as needed.</summary>
    /// <param name="membersOf">Returns the members of a team.</param>
    internal static void ShowAll<T>(List<T> rows, T template, SceneObject parent, List<Rank> ranks, Func<int, List<Record>> membersOf)
        where T : UIBridgeRaceRankItem
    {
        for (var i = 0; i < ranks.Count; i++)
        {
            if (i == rows.Count)
            {
                var made = template.Object.CopyTo(parent);
                made.IsActive = true;
                rows.Add(made.Get<T>()!);
            }
            rows[i].UpdateData(ranks[i].Rank_, ranks[i].TeamId, ranks[i].Point, membersOf);
        }
        for (var i = rows.Count - 1; i >= ranks.Count; i--)
        {
            Util.DestroySceneObject(rows[i]);
            rows.RemoveAt(i);
        }
    }

    private void UpdateData(int rank, int teamID, long point, Func<int, List<Record>> membersOf)
    {
        ndRank1.IsActive = rank == 1;
        ndRank2.IsActive = rank == 2;
        ndRank3.IsActive = rank == 3;
        ndRank.IsActive = rank is < 1 or > 3;
        if (ndRank.IsActive) textRank.Value = rank.ToString();
        textScore.Value = point.ToString();
        if (teamID == showTeamID || membersOf(teamID) is not [var one, var other]) return;
        showTeamID = teamID;
        var own = DataManager.Instance.uid;
        ShowTeam(one, other, one.Id == own || other.Id == own);
    }

    private protected abstract void ShowTeam(Record one, Record other, bool isOwn);
}
