using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using MatchState = DefProto.Match.Types.State;

namespace Server;

/// <summary>One or two teams of players that begin a race together, or look for opponents together.</summary>
public sealed class MatchGroup(long id, GameType type, Player owner)
{
    public long Id => id;

    public GameType Type => type;

    public Player Owner => owner;

    public List<GroupTeam> Teams { get; } = [];

    public IEnumerable<Player> Members => Teams.SelectMany(team => team.Members);

    internal GroupState State { get; set; } = GroupState.Spreparing;

    internal MatchState SearchState { get; set; }

    internal long SearchBegin { get; set; }

    /// <summary>The group that was found as this group's opponent, or null.</summary>
    internal MatchGroup? Opponent { get; set; }

    /// <summary>The time until which both groups can accept the match, in Unix milliseconds.</summary>
    internal long ConfirmDeadline { get; set; }

    /// <summary>Whether a member has accepted the match for this group.</summary>
    internal bool HasConfirmed { get; set; }

    internal SCGroupPush CreateGroupMessage() =>
        new() { Type = type, State = State, GroupId = id, OwnerUid = owner.Uid, TeamId = { Teams.Select(team => team.Id) } };

    internal void PushToMembers(string route, Google.Protobuf.IMessage message)
    {
        foreach (var member in Members) member.Push(route, message);
    }
}
