using DefProto;

namespace Client;

/// <summary>The teams that have asked the player to join them: a card at the side that grows with each.</summary>
public sealed class AppleContestInviteeController : UITopWindow<AppleContestInviteeController.Arg>
{
    private const int MostSeen = 3;

    public RowList list;

    private readonly List<Arg> invitations = [];
    private float rowHeight;

    public override void Close()
    {
        OnClosed();
        Release();
    }

    /// <summary>Takes an invitation off the card, which goes with the last one.</summary>
    public void Remove(Arg invitation) => RemoveAll(other => other == invitation);

    protected override void OnOpened(Arg? arg)
    {
        rowHeight = Get<UIRect>()!.Size.Y;
        SoundManager.Instance.Play("invitation");
        if (arg is { } first) Add(first.teamId, first.uid);
        EventDispatcher.Instance.AddListener<int, long>(EventType.ActivityInviteeTeam, Add);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        EventDispatcher.Instance.AddListener<int, int>(EventType.ActivitySelfTeamChanged, OnTeamChanged);
        EventDispatcher.Instance.AddListener<Dictionary<int, Team>>(EventType.ActivityRemoveTeam, OnRemoveTeam);
    }

    private void Add(int teamId, long uid)
    {
        invitations.Add(new Arg(teamId, uid));
        Show(invitations);
    }

    private void RemoveAll(Predicate<Arg> condition)
    {
        if (invitations.RemoveAll(condition) == 0) return;
        if (invitations.Count == 0) Close();
        else Show(invitations);
    }

    private void Show(List<Arg> shown)
    {
        list.Show(shown, (row, invitation) => row.Get<AppleContestInviteeItemController>()!.InitData(this, invitation));
        Fit();
    }

    protected override void OnFrame() => Fit();

    /// <summary>One row is as high as the card's template.</summary>
    private void Fit()
    {
        var rect = Get<UIRect>()!;
        rect.Size = rect.Size with { Y = Math.Clamp(list.Places, 1, MostSeen) * rowHeight };
    }

    private void OnActivityStateChanged(ActivityState last)
    {
        if (!AppleContestTeamsInfoController.StaysOpen(last)) Close();
    }

    /// <summary>Who is in a team needs no other.</summary>
    private void OnTeamChanged(int now, int before)
    {
        if (now > 0) Close();
    }

    /// <summary>Nobody can join a team that the host has dismissed.</summary>
    private void OnRemoveTeam(Dictionary<int, Team> teams) => RemoveAll(invitation => teams.ContainsKey(invitation.teamId));

    /// <param name="uid">Who asks.</param>
    public sealed record Arg(int teamId, long uid);
}
