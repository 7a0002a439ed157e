/*
 * Stores the contest data and turns changes to it into events. SetActivityState records a new
 * phase, lets ActivityManager act on it, and then clears or tracks data. UpdateTeamInfos merges
 * team changes, finds the player's own team, and passes it to SetSelfTeamID, which derives the
 * role. Team events go out after teamData is complete, so listeners can read it. The lookups and
 * rankings work directly on teamData.
 */
using DefProto;

namespace Client;

/// <summary>The current contest: its phase, its teams, and the player's role in it.</summary>
public sealed partial class DataManager
{
    public ActivityState lastActivityState;
    public ActivityState activityState;
    public ActivityRole activityRole;
    public Dictionary<int, Team> teamData = [];
    /// <summary>
    /// 0 means that the player is in no team.
    /// </summary>
    public int selfTeamID;
    /// <summary>
    /// The value before the latest SetSelfTeamID call, even if that call set the same ID again.
    /// </summary>
    public int lastSelfTeamID;
    public GameReadyData? gameReadyData;
    public GameStartData? gameStartData;
    public GameResultData? gameResultData;
    public GameShowData? gameShowData;
    /// <summary>
    /// False until the first SetActivityState call ends, so that a phase found on joining isn't
    /// treated as one that has just begun.
    /// </summary>
    public bool activityDataInited;

    private bool IsGhostGame =>
        activityState == ActivityState.Gaming && ActivityManager.Instance.GetCurrentActivityType() == ActivityType.GhostChase;

    public void SetActivityState(ActivityState state)
    {
        if (state != activityState)
        {
            (lastActivityState, activityState) = (activityState, state);
            // Both fields are set before this call, because ChangeActivityState reads the new
            // phase from activityState and receives only the previous one.
            ActivityManager.Instance.ChangeActivityState(lastActivityState);
            // Data is cleared here only when a contest is called off from Ready. It comes after
            // ChangeActivityState, so that the contest's screen closes while the data is still
            // there.
            if (activityDataInited && state == ActivityState.None && lastActivityState == ActivityState.Ready)
            {
                ClearActivityData();
            }
            else if (state == ActivityState.Gaming)
            {
                // Apples and worms are reset only at a real start. For a player who joins during
                // the game, the previous phase is Unknown and the characters keep what they carry.
                if (activityDataInited && lastActivityState == ActivityState.Start) GameManager.Instance.ClearAllPlayerAppleAndWorm();
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_CONTEST_START, GetContestTrackingData());
            }
            else if (state is ActivityState.Result or ActivityState.Show && activityRole == ActivityRole.Player)
            {
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_CONTEST_RESULT, GetResultTrackingData());
            }
        }
        activityDataInited = true;
    }

    /// <summary>
    /// Removes the contest's data when the player goes to a scene without contests. Otherwise, they would still count as a participant.
    /// </summary>
    public void LeaveContest()
    {
        // Unknown means that there is nothing to leave. The phase is set directly below, because
        // SetActivityState would run ChangeActivityState, which can move the player to another
        // scene.
        if (activityState == ActivityState.Unknown) return;
        ClearActivityData();
        ActivityManager.Instance.CloseContest();
        (lastActivityState, activityState) = (activityState, ActivityState.Unknown);
    }

    public void ClearActivityData()
    {
        gameReadyData = null;
        gameStartData = null;
        gameResultData = null;
        gameShowData = null;
        teamData.Clear();
        // Comes last because it raises events, whose listeners should find the old data gone. It
        // also sets the role to None, unless the player is the host.
        SetSelfTeamID(0);
    }

    public void SetActivityRole(ActivityRole role)
    {
        // Listeners rebuild parts of the screen on this event, so it isn't raised for an unchanged
        // role.
        if (role == activityRole) return;
        activityRole = role;
        Dispatch(EventType.ActivityRoleChanged);
    }

    public void SetSelfTeamID(int teamID)
    {
        (lastSelfTeamID, selfTeamID) = (selfTeamID, teamID);
        // The host's role doesn't depend on a team. For anyone else, team 3 means Player and team
        // 0 means None. The role is set before the team event, so its listeners see both new
        // values.
        if (hostUID != uid) SetActivityRole(teamID > 0 ? ActivityRole.Player : ActivityRole.None);
        EventDispatcher.Instance.DispatchEvent(EventType.ActivitySelfTeamChanged, selfTeamID, lastSelfTeamID);
    }

    /// <summary>
    /// Removal wins over an update for the same ID. An added ID counts only if its team is in
    /// teamData after the update.
    /// </summary>
    public void UpdateTeamInfos(IEnumerable<Team> teams, IEnumerable<int> addedTeamIds, ICollection<int> removedTeamIds)
    {
        var updated = new List<int>();
        foreach (var team in teams)
        {
            // Skipping the team leaves its stored data in place, to be handed to the listeners of
            // ActivityRemoveTeam below.
            if (removedTeamIds.Contains(team.Id)) continue;
            StoreTeam(team);
            updated.Add(team.Id);
            UpdateTeamPlayerState(team);
        }
        var added = new Dictionary<int, Team>();
        foreach (var id in addedTeamIds)
            if (teamData.TryGetValue(id, out var team)) added[id] = team;
        var removed = new Dictionary<int, Team>();
        foreach (var id in removedTeamIds)
            if (teamData.Remove(id, out var team)) removed[id] = team;

        // The own team is found from the member lists, not sent separately. If no team contains
        // the player, the result is 0.
        var own = teamData.Values.FirstOrDefault(team => team.Players.Any(mate => mate.PlayerId == uid))?.Id ?? 0;
        if (own != selfTeamID)
        {
            SetSelfTeamID(own);
            // SetSelfTeamID has just moved the old ID to lastSelfTeamID. If team 3 was the
            // player's and is removed, own is 0, lastSelfTeamID is 3, and the event is raised.
            // Leaving a team that still exists doesn't raise it.
            if (removed.ContainsKey(lastSelfTeamID)) Dispatch(EventType.ActivityRemoveSelfTeam);
        }
        if (added.Count > 0) EventDispatcher.Instance.DispatchEvent(EventType.ActivityAddTeam, added);
        // A new team is reported once, as added. If teams 1 and 2 arrive and 2 is new, the add
        // event carries 2 and the change event goes out for 1 only.
        foreach (var id in updated)
            if (!added.ContainsKey(id)) EventDispatcher.Instance.DispatchEvent(EventType.ActivityTeamInfoChanged, id);
        if (removed.Count > 0) EventDispatcher.Instance.DispatchEvent(EventType.ActivityRemoveTeam, removed);
    }

    /// <summary>Shows which camp a team's members belong to in a ghost chase, and which of them are ghosts.</summary>
    public void UpdateTeamPlayerState(Team team)
    {
        var isGhostGame = IsGhostGame;
        foreach (var mate in team.Players)
        {
            // Members without a character in this scene are skipped.
            if (GameManager.Instance.GetPlayer(mate.PlayerId) is not { } player) continue;
            var plays = isGhostGame && mate.GhostData is not null;
            // Outside the Gaming phase of a ghost chase, plays is false, so the same call takes
            // the marks off again.
            player.SetGhostChaseFlag(plays ? (int)(team.GhostData?.Camp ?? 0) : 0, false);
            player.SetGhostState(plays && mate.GhostData!.Kind == TeamMateGhostData.Types.Kind.Ghost);
        }
    }

    /// <summary>
    /// The marks depend on the phase as well as on the teams, so they have to be applied again when
    /// the phase changes without new team data.
    /// </summary>
    public void UpdateAllTeamPlayerState()
    {
        foreach (var team in teamData.Values) UpdateTeamPlayerState(team);
    }

    /// <summary>
    /// Stores the final scores without raising events or looking for the player's own team again.
    /// </summary>
    public void UpdateGameResult(IEnumerable<Team> finalTeams)
    {
        foreach (var team in finalTeams) StoreTeam(team);
    }

    public Team? GetTeamData(int teamID) => teamData.GetValueOrDefault(teamID);

    public Team? GetSelfTeamData() => GetTeamData(selfTeamID);

    public TeamMate? GetSelfTeamMateInfo() => GetTeamMateInfo(uid, selfTeamID);

    /// <summary>
    /// The parameter uid hides the player's own uid here. An unknown team and a player outside the
    /// team both give null.
    /// </summary>
    public TeamMate? GetTeamMateInfo(long uid, int teamID) => GetTeamData(teamID)?.Players.FirstOrDefault(mate => mate.PlayerId == uid);

    public List<long>? GetTeamPlayerId(int teamID) => GetTeamData(teamID)?.Players.Select(mate => mate.PlayerId).ToList();

    /// <summary>Returns the characters of a team's members, with null for members who are in another scene.</summary>
    public List<Player?>? GetTeamPlayers(int teamID) =>
        GetTeamData(teamID)?.Players.Select(mate => GameManager.Instance.GetPlayer(mate.PlayerId)).ToList();

    /// <summary>
    /// Null means that the team is unknown, while a known team without members gives an empty
    /// dictionary. Members without a character here have a null value.
    /// </summary>
    public Dictionary<long, PlayerData?>? GetTeamPlayerData(int teamID) =>
        GetTeamData(teamID) is { } team ? GetMemberData(team.Players) : null;

    public Dictionary<long, PlayerData?> GetAllTeamPlayerData() => GetMemberData(teamData.Values.SelectMany(team => team.Players));

    /// <summary>
    /// Considers teams without members too, unlike the sorted list for the same contest.
    /// </summary>
    public Team? GetMaxAppleScoreTeamData() => SortByApples(teamData.Values).FirstOrDefault();

    public Team? GetMaxGhostScoreTeamData() => SortByGhostPoints(teamData.Values).FirstOrDefault();

    public Team? GetMaxShiningLightTeamData() => SortByStarPoints(teamData.Values).FirstOrDefault();

    public List<Team> GetSortedAppleTeamDataList() => [.. SortByApples(TeamsWithMembers)];

    public List<Team> GetSortedGhostTeamDataList() => [.. SortByGhostPoints(TeamsWithMembers)];

    public List<Team> GetSortedShiningLightTeamDataList() => [.. SortByStarPoints(TeamsWithMembers)];

    public List<Team> GetSortedIdTeamDataList() => [.. teamData.Values.OrderBy(team => team.Id)];

    private IEnumerable<Team> TeamsWithMembers => teamData.Values.Where(team => team.Players.Count > 0);

    /// <summary>
    /// Ties on apples go to the team with more worms, then to the lower ID, so the order is always
    /// definite. With 5 apples and 1 worm for team 1, 5 and 3 for team 2, and 7 and 0 for team 3,
    /// the order is 3, 2, 1.
    /// </summary>
    private static IEnumerable<Team> SortByApples(IEnumerable<Team> teams) =>
        teams.OrderByDescending(team => team.AppleNum).ThenByDescending(team => team.BugNum).ThenBy(team => team.Id);

    /// <summary>
    /// A team without ghost data counts as having 0 points.
    /// </summary>
    private static IEnumerable<Team> SortByGhostPoints(IEnumerable<Team> teams) =>
        teams.OrderByDescending(team => team.GhostData?.Points ?? 0).ThenBy(team => team.Id);

    private static IEnumerable<Team> SortByStarPoints(IEnumerable<Team> teams) =>
        teams.OrderByDescending(team => team.StarLightData?.Points ?? 0).ThenBy(team => team.Id);

    private static Dictionary<long, PlayerData?> GetMemberData(IEnumerable<TeamMate> mates)
    {
        var data = new Dictionary<long, PlayerData?>();
        // Assigning by key lets a repeated player ID overwrite its entry, where Add would throw.
        foreach (var mate in mates) data[mate.PlayerId] = GameManager.Instance.GetPlayer(mate.PlayerId)?.playerData;
        return data;
    }

    /// <summary>Stores the latest data about a team. If the data has no name, the team keeps its old one.</summary>
    private void StoreTeam(Team team)
    {
        // The name is written into the received object, which is then stored itself, so the
        // caller's team changes too.
        if (team.Name.Length == 0 && teamData.TryGetValue(team.Id, out var known)) team.Name = known.Name;
        teamData[team.Id] = team;
    }

    private Dictionary<string, string> GetContestTrackingData()
    {
        var map = new Dictionary<string, string> { ["team_id"] = selfTeamID.ToString() };
        if (gameStartData is { } start) map["contest_id"] = start.Id.ToString();
        if (gameReadyData is { } ready) map["contest_type"] = ready.GameType.ToString().Replace("Type", "", StringComparison.Ordinal);
        return map;
    }

    /// <summary>
    /// Adds the scores for the contest type to the common entries. The default case handles star
    /// contests and also any type without its own case.
    /// </summary>
    private Dictionary<string, string> GetResultTrackingData()
    {
        var map = GetContestTrackingData();
        var (team, mate) = (GetSelfTeamData(), GetSelfTeamMateInfo());
        switch (ActivityManager.Instance.GetCurrentActivityType())
        {
            case ActivityType.AppleContest:
                Add("team_score", team?.AppleNum);
                Add("team_worm", team?.BugNum);
                Add("team_received_worm", team?.BugReceiveNum);
                Add("self_score", mate?.AppleNum);
                Add("self_worm", mate?.BugNum);
                break;
            case ActivityType.GhostChase:
                Add("team_score", team?.GhostData?.Points);
                Add("self_score", mate?.GhostData?.Points);
                Add("self_catch", mate?.GhostData?.Captures);
                break;
            default:
                Add("team_score", team?.StarLightData?.Points);
                Add("self_score", mate?.StarLightData?.Points);
                break;
        }
        return map;

        // Leaves the key out when there is no value. A player without a team has neither team nor
        // mate data, so no scores are sent at all, rather than zeros.
        void Add(string key, int? value)
        {
            if (value is { } number) map[key] = number.ToString();
        }
    }
}
