/*
 * Lists the players in the scene who could join the player's team, narrowed down by a typed name.
 * Opening the window fills the list and adds the listeners, and a finished edit of the name
 * rebuilds the list. The rows send the invitations themselves. The window closes when the player
 * has no team any more, or when the activity changes state in any way other than from Ready to
 * Start.
 */
namespace Client;

/// <summary>A window where the player invites others in the scene to their team.</summary>
public sealed class AppleContestInvitedPlayerController : UISubPopWindow
{
    public RowList list;
    public InputField inputTeamName;

    private string filterName = "";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ShowInvitablePlayers();
        list.ScrollToStart();
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        EventDispatcher.Instance.AddListener<int, int>(EventType.ActivitySelfTeamChanged, OnSelfTeamChanged);
    }

    public void OnEndEdit()
    {
        // An unchanged name needs no new list, and a window that has been closed must not be
        // filled again.
        if (inputTeamName.Value == filterName || m_IsClose) return;
        filterName = inputTeamName.Value;
        list.Clear();
        ShowInvitablePlayers();
    }

    private void ShowInvitablePlayers()
    {
        var data = DataManager.Instance;
        var team = data.GetTeamPlayerId(data.selfTeamID);
        // Without data for the player's team, nobody is listed. Otherwise, team members, the host
        // and players whose name doesn't contain the filter are left out. Case is ignored: the
        // filter "an" keeps "Anna" and drops "Bob".
        IEnumerable<PlayerData> players = team is null ? [] : GameManager.Instance.OtherPlayers.Values
            .Select(player => player.playerData)
            .Where(
                player =>
                    !team.Contains(player.uid)
                        && player.uid != data.hostUID
                        && player.nick_name.Contains(filterName, StringComparison.OrdinalIgnoreCase))
            .OrderByFriends(player => player.uid);
        list.Show(players, (row, player) => row.Get<AppleContestInvitedPlayerItemController>()!.ShowPlayer(player), player => player.uid);
    }

    private void OnAvatarChanged(RoleData role)
    {
        // Tell all rows about the change. Each compares the uid with its own, so the list needs no
        // rebuilding.
        foreach (var row in list.Rows) row.Get<AppleContestInvitedPlayerItemController>()!.OnAvatarChanged(role);
    }

    /// <summary>Closes the window when the player is no longer in a team.</summary>
    private void OnSelfTeamChanged(int teamId, int previousTeamId)
    {
        if (teamId == 0) Close();
    }

    private void OnActivityStateChanged(ActivityState previousState)
    {
        if (!AppleContestTeamsInfoController.HasCountdownJustBegun(previousState)) Close();
    }
}
