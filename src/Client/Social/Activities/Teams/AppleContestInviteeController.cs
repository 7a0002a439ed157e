using DefProto;

namespace Client;

/// <summary>A card at the side of the screen that lists the player's invitations to teams.</summary>
public sealed class AppleContestInviteeController : UITopWindow<AppleContestInviteeController.Arg>
{
    private const int MaxVisibleRows = 3;

    public RowList list;

    private readonly List<Arg> invitations = [];
    private float rowHeight;

    public override void Close()
    {
        OnClosed();
        Release();
    }

    /// <summary>Removes an invitation from the card. The card closes when none are left.</summary>
    public void RemoveInvitation(Arg invitation) => RemoveInvitations(other => other == invitation);

    protected override void OnOpened(Arg? arg)
    {
        rowHeight = Get<UIRect>()!.Size.Y;
        SoundManager.Instance.Play("invitation");
        if (arg is { } first) AddInvitation(first.teamId, first.uid);
        EventDispatcher.Instance.AddListener<int, long>(EventType.ActivityInviteeTeam, AddInvitation);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        EventDispatcher.Instance.AddListener<int, int>(EventType.ActivitySelfTeamChanged, OnTeamChanged);
        EventDispatcher.Instance.AddListener<Dictionary<int, Team>>(EventType.ActivityRemoveTeam, OnTeamsRemoved);
    }

    private void AddInvitation(int teamId, long inviterUid)
    {
        invitations.Add(new Arg(teamId, inviterUid));
        Show(invitations);
    }

    private void RemoveInvitations(Predicate<Arg> condition)
    {
        if (invitations.RemoveAll(condition) == 0) return;
        if (invitations.Count == 0) Close();
        else Show(invitations);
    }

    private void Show(List<Arg> shownInvitations)
    {
        list.Show(shownInvitations, (row, invitation) => row.Get<AppleContestInviteeItemController>()!.ShowInvitation(this, invitation));
        AdjustHeight();
    }

    protected override void OnFrame() => AdjustHeight();

    /// <summary>Adjusts the height of the card to the number of invitations.</summary>
    private void AdjustHeight()
    {
        var rect = Get<UIRect>()!;
        rect.Size = rect.Size with { Y = Math.Clamp(list.Places, 1, MaxVisibleRows) * rowHeight };
    }

    private void OnActivityStateChanged(ActivityState previousState)
    {
        if (!AppleContestTeamsInfoController.HasCountdownJustBegun(previousState)) Close();
    }

    /// <summary>Closes the card when the player has joined a team.</summary>
    private void OnTeamChanged(int teamId, int previousTeamId)
    {
        if (teamId > 0) Close();
    }

    /// <summary>Removes the invitations to teams that no longer exist.</summary>
    private void OnTeamsRemoved(Dictionary<int, Team> removedTeams) =>
        RemoveInvitations(invitation => removedTeams.ContainsKey(invitation.teamId));

    /// <param name="uid">The uid of the inviter.</param>
    public sealed record Arg(int teamId, long uid);
}
