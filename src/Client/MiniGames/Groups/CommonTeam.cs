using DefProto;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Client;

/// <summary>Players who stay together through matches.</summary>
public sealed class CommonTeam(long teamID)
{
    /// <summary>In the order in which they came; whoever comes after somebody has gone takes their place.</summary>
    private readonly List<TeamMate?> Mates = [];

    public long TeamID => teamID;

    public long OwnerID { get; private set; }

    /// <summary>The same list for as long as the team lives.</summary>
    public List<long> PlayerIDs { get; } = [];

    public int Count => PlayerIDs.Count;

    public bool HasMember(long uid) => PlayerIDs.Contains(uid);

    public TeamMate? FindMate(long uid) => Mates.Find(mate => mate?.PlayerId == uid);

    /// <summary>Takes who is in the team now. Whoever was there already stays as they were first known.</summary>
    public void UpdateTeamDate(SCGameTeamInfoPush push)
    {
        if (push.Dismissed)
        {
            OnTeamDismiss();
            return;
        }
        OwnerID = push.OwnerId;
        for (var i = 0; i < Mates.Count; i++)
            if (push.Mate.All(mate => mate.PlayerId != Mates[i]?.PlayerId)) Mates[i] = null;
        foreach (var mate in push.Mate.Where(mate => FindMate(mate.PlayerId) is null))
        {
            if (Mates.LastIndexOf(null) is >= 0 and var free) Mates[free] = mate;
            else Mates.Add(mate);
        }
        PlayerIDs.Clear();
        PlayerIDs.AddRange(Mates.OfType<TeamMate>().Select(mate => mate.PlayerId));
        EventDispatcher.Instance.DispatchEvent(EventType.CommonTeamUpdate, TeamID);
    }

    public void OnTeamDismiss() => CommonTeamController.Instance.UnregisterTeam(this);
}
