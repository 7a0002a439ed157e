using DefProto;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Client;

/// <summary>Players who stay together through matches.</summary>
public sealed class CommonTeam(long teamID)
{
    /// <summary>In the order in which they came.</summary>
    private readonly OrderedDictionary<long, TeamMate> Mates = [];

    public long TeamID => teamID;

    public long OwnerID { get; private set; }

    /// <summary>The same list for as long as the team lives.</summary>
    public List<long> PlayerIDs { get; } = [];

    public int Count => PlayerIDs.Count;

    public bool HasMember(long uid) => PlayerIDs.Contains(uid);

    public TeamMate? FindMate(long uid) => Mates.GetValueOrDefault(uid);

    /// <summary>Takes who is in the team now. Whoever was there already stays as they were first known.</summary>
    public void UpdateTeamDate(SCGameTeamInfoPush push)
    {
        if (push.Dismissed)
        {
            OnTeamDismiss();
            return;
        }
        OwnerID = push.OwnerId;
        foreach (var gone in Mates.Keys.Where(uid => push.Mate.All(mate => mate.PlayerId != uid)).ToList()) Mates.Remove(gone);
        foreach (var mate in push.Mate) Mates.TryAdd(mate.PlayerId, mate);
        PlayerIDs.Clear();
        PlayerIDs.AddRange(Mates.Keys);
        EventDispatcher.Instance.DispatchEvent(EventType.CommonTeamUpdate, TeamID);
    }

    public void OnTeamDismiss() => CommonTeamController.Instance.UnregisterTeam(this);
}
