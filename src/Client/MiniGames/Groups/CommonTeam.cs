using DefProto;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Client;

/// <summary>A team of players who stay together for several matches.</summary>
public sealed class CommonTeam(long teamID)
{
    /// <summary>The members in the order in which they joined. Null marks a free place for the next player who joins.</summary>
    private readonly List<TeamMate?> Mates = [];

    public long TeamID => teamID;

    public long OwnerID { get; private set; }

    /// <summary>The uids of all members. Other classes can keep this list, because it is updated and never replaced.</summary>
    public List<long> PlayerIDs { get; } = [];

    public int Count => PlayerIDs.Count;

    public bool HasMember(long playerUid) => PlayerIDs.Contains(playerUid);

    public TeamMate? FindMember(long playerUid) => Mates.Find(mate => mate?.PlayerId == playerUid);

    /// <summary>Updates the team's owner, and adds or removes members. The data of the other members doesn't change.</summary>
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
        foreach (var mate in push.Mate.Where(mate => FindMember(mate.PlayerId) is null))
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
