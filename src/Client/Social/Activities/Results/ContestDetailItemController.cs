/*
 * Shows one team's name, members and scores. ShowTeam sets the team and fills everything, while
 * UpdateScores repeats only the score part, which subclasses write in Show.
 */
using DefProto;

namespace Client;

/// <summary>A team in the results of a contest, with its members and scores.</summary>
public abstract class ContestDetailItemController : Component
{
    public TeamMatePlace[] places = [];
    public Text textTeamName;
    public Image bgImage;

    [NotASetting]
    public int teamID { get; private set; }

    public void ShowTeam(int teamID)
    {
        this.teamID = teamID;
        var team = DataManager.Instance.GetTeamData(teamID);
        // An unknown team 3 appears as "队伍3".
        textTeamName.Value = team?.Name ?? $"队伍{teamID}";
        // Places beyond the last member get null, and members beyond the last place aren't shown.
        for (var i = 0; i < places.Length; i++) places[i].Show(team?.Players.ElementAtOrDefault(i));
        UpdateScores();
    }

    public void UpdateScores()
    {
        if (DataManager.Instance.GetTeamData(teamID) is { } team) Show(team);
    }

    public void SetHighlighted(bool isOwnTeam) => RowColors.SetHighlight(bgImage, isOwnTeam);

    private protected abstract void Show(Team team);
}
