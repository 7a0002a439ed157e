namespace Client;

/// <summary>The teams that have asked the player to join them.</summary>
public sealed class AppleContestInviteeController : UISubPopWindow<AppleContestInviteeController.Arg>
{
    public RowList list;

    private readonly List<Arg> invitations = [];

    protected override void OnOpened(Arg? arg)
    {
        if (arg is { } first) Add(first.teamId, first.uid);
        EventDispatcher.Instance.AddListener<int, long>(EventType.ActivityInviteeTeam, Add);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
    }

    private void Add(int teamId, long uid)
    {
        invitations.Add(new Arg(teamId, uid));
        list.Show(invitations.Count, (row, index) => row.Get<AppleContestInviteeItemController>()!.InitData(this, invitations[index]));
    }

    private void OnActivityStateChanged(ActivityState last)
    {
        if (!AppleContestTeamsInfoController.StaysOpen(last)) Close();
    }

    /// <param name="uid">Who asks.</param>
    public sealed record Arg(int teamId, long uid);
}
