using DefProto;
using GameType = DefProto.Game.Types.Type;
using GroupState = DefProto.Group.Types.State;
using MatchState = DefProto.Match.Types.State;

namespace Server;

/// <summary>Teams that begin a race together, or look for others to race against.</summary>
public sealed class MatchGroup(long id, GameType type, Player owner)
{
    public long Id => id;

    public GameType Type => type;

    public Player Owner => owner;

    public List<GroupTeam> Teams { get; } = [];

    public IEnumerable<Player> Members => Teams.SelectMany(team => team.Members);

    internal GroupState State { get; set; } = GroupState.Spreparing;

    internal MatchState Search { get; set; }

    internal long SearchBegin { get; set; }

    /// <summary>Whom they are about to race against.</summary>
    internal MatchGroup? Opponent { get; set; }

    /// <summary>Until then both sides have to agree to the match that was found.</summary>
    internal long ConfirmEnd { get; set; }

    /// <summary>They have agreed to the match that was found.</summary>
    internal bool HasConfirmed { get; set; }

    internal SCGroupPush Describe() =>
        new() { Type = type, State = State, GroupId = id, OwnerUid = owner.Uid, TeamId = { Teams.Select(team => team.Id) } };

    internal void Push(string route, Google.Protobuf.IMessage message)
    {
        foreach (var member in Members) member.Push(route, message);
    }
}
