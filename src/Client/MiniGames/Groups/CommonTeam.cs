using DefProto;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Client;

/// <summary>A team of players who stay together for several matches.</summary>
public sealed class CommonTeam(long teamID)
{
    /// <summary>The members in the order in which they joined. If a member leaves, the next player to join takes their place.</summary>
    private readonly List<TeamMate?> Mates = [];

    public long TeamID => teamID;

    public long OwnerID { get; private set; }

    /// <summary>The uids of all members. The list is updated and never replaced, so other classes can keep it.</summary>
    public List<long> PlayerIDs { get; } = [];

    public int Count => PlayerIDs.Count;

    public bool HasMember(long uid) => PlayerIDs.Contains(uid);

    public TeamMate? FindMate(long uid) => Mates.Find(mate => mate?.PlayerId == uid);

    /// <summary>Applies an update from the server. Members who were already in the team keep their old data.</summary>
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
