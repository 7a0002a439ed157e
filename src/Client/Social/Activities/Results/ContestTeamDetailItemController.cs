using DefProto;

namespace Client;

/// <summary>A member of the player's team, with their scores.</summary>
public abstract class ContestTeamDetailItemController : Component
{
    public TeamMatePlace place;
    public Image bgImage;

    public void ShowMember(TeamMate mate)
    {
        place.Show(mate);
        RowColors.SetHighlight(bgImage, mate.PlayerId == DataManager.Instance.uid);
        Show(mate);
    }

    private protected abstract void Show(TeamMate mate);
}
