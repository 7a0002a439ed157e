using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using MatchState = DefProto.Match.Types.State;

namespace Server;

/// <summary>A group of players who want to race. It consists of one or two teams.</summary>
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

    /// <summary>The group against which this one will race, or null if none has been found.</summary>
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
