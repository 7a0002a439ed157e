/*
 * Walks a single client through the park's contests by writing test data into DataManager and
 * adding test players and light circles to the scene. Each call advances one step: the state and
 * role commands read the current value and set the next, while the ghost test keeps its place in
 * debugGhostStep. The lists of ghosts and circles are kept so that a later call can remove what an
 * earlier one added.
 */
using System.Globalization;
using System.Numerics;
using DefProto;

namespace Client;

/// <summary>Debug commands for testing the park's contests without other players.</summary>
public sealed partial class MainUI
{
    private const int GhostCount = 60;
    private const int CircleCount = 5;
    private const int CirclePoints = 50;

    private readonly List<LightCircle> circles = [];
    private List<PlayerData> debugGhosts = [];
    private int debugGhostStep;

    /// <summary>Switches the contest to its next state, only on this client.</summary>
    public void OnDebugSwitchActivityState()
    {
        var data = DataManager.Instance;
        var next = data.activityState switch
        {
            ActivityState.Start => ActivityState.Gaming,
            ActivityState.Show => ActivityState.None,
            var state => state + 1,
        };
        // The data goes in before the state changes, so that whatever reacts to the new state can
        // already read it.
        SetContestTestData(data, next, TimeUtil.GetServerTimeStampToMilliseconds());
        data.SetActivityState(next);
        Util.ShowFlyText($"当前状态进入到：{next}", DebugHintTime);
    }

    /// <summary>
    /// Cycles the role from None to Player to Host and back to None.
    /// </summary>
    public void OnDebugSwitchActivityCharacter()
    {
        var data = DataManager.Instance;
        data.SetActivityRole(data.activityRole switch
        {
            ActivityRole.None => ActivityRole.Player,
            ActivityRole.Player => ActivityRole.Host,
            _ => ActivityRole.None,
        });
        Util.ShowFlyText($"身份切换：{data.activityRole}", DebugHintTime);
    }

    /// <summary>
    /// Moves the player to the site of the ghost contest. Each further click shows the next step of the contest with test players.
    /// </summary>
    public void DebugTestGhostEffect()
    {
        var world = GameManager.Instance;
        if (!ActivityManager.Instance.SelfInGhostScene())
        {
            world.SetGameSceneState(2);
            world.selfPlayer?.ForceSetPosition(new Vector3(-795 + GetRandomBetween(-8, 8), 0, GetRandomBetween(-8, 8)));
            return;
        }
        // Ghosts are looked up again by uid on each click, because some may have left the scene.
        // Missing ones drop out, and the list is empty before the first step.
        var crowd = debugGhosts.Select(ghost => world.GetPlayer(ghost.uid)).OfType<Player>().ToList();
        // The counter moves only when the player is already at the site, so the click that travels
        // there doesn't use up a step. Four steps then repeat.
        switch (debugGhostStep++ % 4)
        {
            case 0:
                debugGhosts = AddDebugPlayers(GhostCount, () => new Vector3(GetRandomBetween(-810, -780), 0, GetRandomBetween(-18, 16)));
                break;
            case 1:
                // Integer division splits the crowd in half: with 60 ghosts, indexes 0 to 29 get
                // flag 1 and 30 to 59 get flag 2.
                for (var i = 0; i < crowd.Count; i++) crowd[i].SetGhostChaseFlag(i < crowd.Count / 2 ? 1 : 2, false);
                break;
            case 2:
                foreach (var ghost in crowd) ghost.SetGhostState(true);
                break;
            default:
                world.OnSCPlayerExit(debugGhosts);
                break;
        }
    }

    /// <summary>Shows or removes the moving circles of stars for a contest.</summary>
    public void DebugMakeLightCircle()
    {
        var rows = TableManager.Instance.GetStarLightTrackList() ?? [];
        // A circle needs at least two points to move between.
        if (circles.Count > 0 || rows.Count < 2)
        {
            DebugDelteLightCircle();
            return;
        }
        for (var id = 0; id < CircleCount; id++)
        {
            var (track, last) = (new List<int>(), 0);
            while (track.Count < CirclePoints)
            {
                // Steps ahead by 1 to rows.Count - 1 places and wraps around, so the same row is
                // never chosen twice running. With 5 rows and last at 3, the candidates are 4, 0,
                // 1 and 2.
                last = (last + 1 + World.Random.Next(rows.Count - 1)) % rows.Count;
                track.Add(rows[last].ID);
            }
            if (LightCircle.Create(track, id, GameManager.Instance.selfPlayer, _ => GameManager.Instance.selfPlayer?.ShowScoreIncEffect())
                is { } circle)
                circles.Add(circle);
        }
    }

    public void DebugDelteLightCircle()
    {
        foreach (var circle in circles) Util.DestroySceneObject(circle);
        // An empty list is what lets the next DebugMakeLightCircle call create circles instead of
        // removing them.
        circles.Clear();
    }

    private static void SetContestTestData(DataManager data, ActivityState state, long serverTime)
    {
        switch (state)
        {
            case ActivityState.Ready:
                data.gameReadyData = new GameReadyData { Id = 1, TeamsNum = 10, GameType = (DefProto.Game.Types.Type)2 };
                break;
            case ActivityState.Gaming or ActivityState.Start:
                data.gameStartData = new GameStartData { Id = 1, StartTime = serverTime + 30_000, EndTime = serverTime + 480_000,
                    ServerCurTime = serverTime };
                // Only a missing GhostData is filled in, so data that the team already has
                // survives the switch.
                if (ActivityManager.Instance.GetCurrentActivityType() == ActivityType.GhostChase
                    && data.GetSelfTeamData() is { GhostData: null } team)
                    team.GhostData = new TeamGhostData { Camp = (GhostGameCamp)1 };
                break;
            case ActivityState.Result:
                data.gameResultData = new GameResultData { ShowStartTime = serverTime + 30_000, ServerCurTime = serverTime };
                break;
            case ActivityState.Show:
                data.gameShowData = new GameShowData { Cur = 10, Max = 55 };
                break;
        }
    }

    private float GetRandomBetween(float min, float max) => Maths.Lerp(min, max, World.Random.NextSingle());
}
