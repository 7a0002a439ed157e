/*
 * Fills the shared DataManager with a made-up contest, so that a contest window opened afterwards
 * has something to show. SetUp adds the crowd first, because the teams consist of its players 1 to
 * 7, and uid 99 stands for the player. It then sets roles and teams, and adds times and results
 * unless the contest is still in the Ready state. CreateTeam and CreateTeamMate derive their
 * numbers from the team's id and the member's place, so the pictures are repeatable.
 */
using DefProto;
using GameServer;

namespace Gallery;

/// <summary>Sets up sample data for pictures of the contest windows.</summary>
public static class Contest
{
    /// <summary>
    /// The team ids 1 to 3 come from the places in this list, and SetUp passes the same ids
    /// separately, so both have to change together.
    /// </summary>
    private static readonly string[] Names = ["红苹果", "青柠", "蓝莓"];

    /// <summary>Sets up a contest with three teams. The player is either the contest host or a member of the second team.</summary>
    public static void SetUp(ActivityType type, ActivityState state = ActivityState.Ready, ActivityRole role = ActivityRole.Player)
    {
        Crowd.AddPlayers();
        var data = DataManager.Instance;
        data.uid = 99;
        data.UpdateRoleData(new RoleData { uid = 99, nick_name = "我自己", avatar = 300003 });
        data.hostUID = role == ActivityRole.Host ? 99 : 7;
        data.gameReadyData = new GameReadyData { GameType = (Game.Types.Type)type };
        data.SetActivityState(ActivityState.Ready);
        var lastUid = 0;
        // The counter lastUid goes on from team to team, and ToList builds the teams in order. The
        // first gets uids 1 to 3, the second 4 to 7, and the third stays empty.
        data.UpdateTeamInfos(
            Names.Select((name, i) => CreateTeam(i + 1, name, role == ActivityRole.Player && i == 1, ref lastUid)).ToList(), [1, 2, 3], []);
        data.SetActivityRole(role);
        if (state == ActivityState.Ready) return;
        // Times are in milliseconds from now: the show starts after 8.5 seconds, the game one
        // second later, and it lasts 86 seconds.
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        data.gameStartData = new GameStartData { Id = 1, StartTime = now + 9500, EndTime = now + 95500 };
        data.gameResultData = new GameResultData { WinnerId = 1, DefeatId = 2, ShowStartTime = now + 8500 };
        data.gameShowData = new GameShowData { Cur = 2, Max = 7 };
        // The state is assigned directly here, so the event that tells listeners about it is sent
        // by hand.
        data.activityState = state;
        EventDispatcher.Instance.DispatchEvent(EventType.ActivityStateChanged, ActivityState.Ready);
    }

    private static Team CreateTeam(int id, string name, bool isPlayersTeam, ref int lastUid)
    {
        var team = new Team
        {
            Id = id,
            Name = name,
            AppleNum = 14 - id,
            BugNum = id,
            BugReceiveNum = 2,
            GhostData = new TeamGhostData
            {
                Camp = id % 2 == 0 ? GhostGameCamp.Blue : GhostGameCamp.Red, Points = 9 - id, Captures = 3, HumanCnt = 2
            },
            StarLightData = new TeamStarLightData { Points = 40 - id },
        };
        for (var i = 0; i < 2 + id && lastUid < 7; i++) team.Players.Add(CreateTeamMate(++lastUid, $"路人{lastUid}", i));
        // The player comes on top of the crowd and doesn't use up one of its uids.
        if (isPlayersTeam) team.Players.Add(CreateTeamMate(99, "我自己", 4));
        return team;
    }

    /// <summary>
    /// The first member, with index 0, is the ghost, and the others are humans. The remainder keeps
    /// avatars between 300001 and 300008, whatever the uid.
    /// </summary>
    private static TeamMate CreateTeamMate(long uid, string name, int memberIndex) => new()
    {
        PlayerId = uid,
        NickName = name,
        Avatar = 300001 + (int)(uid % 8),
        AppleNum = memberIndex + 1,
        BugNum = memberIndex % 2,
        GhostData = new TeamMateGhostData
        {
            Kind = memberIndex == 0 ? TeamMateGhostData.Types.Kind.Ghost : TeamMateGhostData.Types.Kind.Human, Points = memberIndex
        },
        StarLightData = new TeamMateStarLightData { Points = 4 * memberIndex },
    };
}
