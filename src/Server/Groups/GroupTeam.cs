/*
 * Keeps a team's members in joining order and describes them to clients, while Groups decides who
 * may join or leave.
 */
using DefProto;
using TeamMate = DefProto.GameTeam.Types.TeamMate;

namespace Server;

/// <summary>Two players who run a race as a team.</summary>
public sealed class GroupTeam(long id, MatchGroup group)
{
    public const int Size = 2;

    private readonly List<Player> members = [];

    public long Id => id;

    public MatchGroup Group => group;

    /// <summary>
    /// This is the live list, so copy it before removing members in a loop.
    /// </summary>
    public IReadOnlyList<Player> Members => members;

    public bool IsFull => members.Count >= Size;

    /// <summary>
    /// Doesn't check for room, so the caller must.
    /// </summary>
    internal void AddMember(Player player) => members.Add(player);

    internal void RemoveMember(Player player) => members.Remove(player);

    internal SCGameTeamInfoPush CreateTeamMessage()
    {
        // The earliest remaining member counts as the team's owner, even if someone else owns the
        // group. A team that nobody has joined yet sends 0.
        var push = new SCGameTeamInfoPush { TeamId = id, OwnerId = members.FirstOrDefault()?.Uid ?? 0 };
        foreach (var member in members)
        {
            var record = member.CreatePlayerMessage();
            push.Mate.Add(
                new TeamMate { PlayerId = member.Uid, NickName = record.NickName, Avatar = record.Avatar, Account = member.Account.Name });
        }
        return push;
    }
}
