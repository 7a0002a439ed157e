/*
 * Builds both tracks from the race's list of section IDs and runs the barriers, checkpoints and
 * start position on them. UpdateChunkData is the way in: CreateChunk loads, checks and places the
 * sections, and GameStartLimit then closes or opens the barriers. Checkpoints are not known at
 * that point. They are registered when the sections start and raise OnStartAction. Clear detaches
 * the controller from its events but leaves the sections in the scene, while OnDestoryChunk
 * removes the sections and empties the tracks, so a new round needs both.
 */
namespace Client;

/// <summary>The course of a parkour race. Each team has its own track, and both tracks lead to the same finish.</summary>
public sealed partial class ChunkController
{
    private const int Track1 = 1;
    private const int Track2 = 2;

    private readonly SceneParkourController owner;
    private readonly SceneObject? chunkHeadPos1 = World.Current.Find("world/env/Parkour/ChunkHeadPos1");
    private readonly SceneObject? chunkHeadPos2 = World.Current.Find("world/env/Parkour/ChunkHeadPos2");
    private readonly SceneObject? m_WaiteStartObj = World.Current.Find("world/env/Parkour/WaitStart");
    private readonly List<SceneObject> m_InteractiveTipList = [];
    /// <summary>
    /// Holds only the sections of the player's own track and the finish. OnPlayerEnterChunk relies
    /// on this to ignore the other team's track.
    /// </summary>
    private readonly Dictionary<LChunkBase, GameChunkData> selfGameChunkData = [];
    private SceneObject? selfStartPos;
    private bool hasInitSelfStartPos;
    private bool isListening;

    /// <param name="previousCourse">The course of the previous round, if the same players race again.</param>
    public ChunkController(SceneParkourController owner, ChunkController? previousCourse = null)
    {
        this.owner = owner;
        // A new round starts without leaving the scene, so what the previous controller knew is
        // copied instead of starting again from false and an empty name.
        if (previousCourse is not null) (hasEnterScene, cpName) = (previousCourse.hasEnterScene, previousCourse.cpName);
        var events = EventDispatcher.Instance;
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
    }

    /// <summary>Raised when the course is removed, so that its pieces stop listening for events.</summary>
    public event Action? clearAction;

    public event Action? enterSceneAction;

    public List<LChunkBase> Chunk1 { get; } = [];

    public List<LChunkBase> Chunk2 { get; } = [];

    public EndChunk? endChunk { get; private set; }

    public bool hasEnterScene { get; private set; }

    public bool hasClear { get; private set; }

    /// <summary>The name of the player's teammate, or empty until it is known.</summary>
    public string cpName { get; private set; } = "";

    public bool cpOffLined { get; private set; }

    private static ParkourDataManager Data => ParkourDataManager.Instance;

    private static MatchGroupController Group => MatchGroupController.Instance;

    /// <summary>
    /// In milliseconds of server time. The value can change while a countdown is running, so
    /// GameStartLimit compares it again when its timer fires.
    /// </summary>
    private static long BeginTime => Data.IsFennikLogin() ? Data.FennikBeginTimeStamp : Data.RealStartGameTimestamp;

    private static SelfPlayer? Self => GameManager.Instance.selfPlayer;

    public void UpdateChunkData()
    {
        // The server may announce the same match several times, but the course must be built only once.
        if (Chunk1.Count > 0) return;
        CreateChunk();
        GameStartLimit();
        // A failed build leaves Chunk1 empty, so this method can get here more than once. The flag
        // keeps each handler registered a single time.
        if (isListening) return;
        isListening = true;
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.SelfPlayerFirstSetPosition, SelfFirstSetPos);
        events.AddListener(EventType.SelfPlayerFennikSetPosition, SelfFirstFennikSetPos);
        events.AddListener(EventType.FennikParkourGameStart, GameStartLimit);
        events.AddListener<Player>(EventType.ParkourTriggerDeadPlane, OnPlayerEnterDeadPlane);
        events.AddListener<DefProto.SCParkourEndPush>(EventType.ParkourGameEnd, OnParkourGameEnd);
    }

    /// <summary>Returns the sections of a team's track in their order, or null if the team isn't in this race.</summary>
    public List<LChunkBase>? ChoiceChunk(long teamId)
    {
        if (!Data.AllTeamIDs.Contains(teamId)) return null;
        // The team with the lowest ID uses the first track.
        return Data.AllTeamIDs.TrueForAll(other => teamId <= other) ? Chunk1 : Chunk2;
    }

    /// <summary>
    /// A team that isn't in the race also yields 2, because ChoiceChunk then returns null, which
    /// isn't Chunk1.
    /// </summary>
    public int SelfTrackId() => ChoiceChunk(Group.SelfTeamID) == Chunk1 ? Track1 : Track2;

    public void Clear()
    {
        hasClear = true;
        EventDispatcher.RemoveListenersOf(this);
        GameManager.Instance.mainUI?.mainUIPhotograph.SetCameraObjState(false);
        if (selfDie) Self?.UnFreeze();
        clearAction?.Invoke();
    }

    /// <summary>Removes the course, so that another one can be built in its place.</summary>
    public void OnDestoryChunk()
    {
        // The tips are keyed by the statues, so they are taken off before the sections that hold
        // the statues are destroyed.
        foreach (var statue in m_InteractiveTipList) GameManager.Instance.mainUI?.RemoveInteractiveTip(statue);
        foreach (var chunk in Chunk1.Concat(Chunk2)) Util.DestroySceneObject(chunk);
        Chunk1.Clear();
        Chunk2.Clear();
        Util.DestroySceneObject(endChunk);
        selfRebornMaps.Clear();
        selfRebornRecordList.Clear();
    }

    /// <summary>
    /// Returns null if the table has no such section or no path for it. The callers have to deal
    /// with that.
    /// </summary>
    private static SceneObject? LoadSection(int sectionId) =>
        TableManager.Instance.GetParkourChunkByID(sectionId)?.PreafabPath is { } path
            ? ResourceManager.Instance.LoadSceneObject(path) : null;

    private void CreateChunk()
    {
        var ids = Data.ChunkIds;
        if (ids.Count == 0) return;
        // The last ID is the shared finish, and the others are loaded once for each track. IDs 11,
        // 12, 13 and 19 give three sections on each track, with 19 as the finish.
        foreach (var id in ids.SkipLast(1))
        {
            AddSectionToTrack(Chunk1, id, Track1);
            AddSectionToTrack(Chunk2, id, Track2);
        }
        endChunk = LoadSection(ids[^1])?.Get<EndChunk>();
        // Each track can have at most one section for each ID before the last, so the total
        // matches only if both tracks are complete. With four IDs it must be 2 * 3 = 6, and a
        // single failed load makes it 5. The placement below indexes the first and last sections
        // and depends on this check.
        if (endChunk is null
            || Chunk1.FirstOrDefault() is not StartChunk
            || Chunk1.Count + Chunk2.Count != 2 * (ids.Count - 1)
            || ChoiceChunk(Group.SelfTeamID) is not { } own)
        {
            LogUtil.LogError($"There is no course in {Data.ChunksToString()} for team {Group.SelfTeamID}.");
            OnDestoryChunk();
            endChunk = null;
            GameManager.Instance.NoticeAndQuit("进入场景失败，请退出重进。");
            return;
        }
        endChunk.UpdateChunkId(ids[^1], Track1);
        var tail1 = PlaceTrackAndGetEnd(Chunk1, chunkHeadPos1);
        var tail2 = PlaceTrackAndGetEnd(Chunk2, chunkHeadPos2);
        // The finish starts halfway between the two ends. Ends at x = -10 and x = 10 put it at x =
        // 0.
        MoveSectionTo(endChunk, Vector3.Lerp(tail1, tail2, 0.5f));
        // OnStartAction is raised from the section's OnStart and isn't repeated for late
        // subscribers, so the handlers must be attached before the sections start. The other
        // team's sections get none, which keeps their checkpoints out of selfRebornMaps.
        foreach (var chunk in own) chunk.OnStartAction += chunk == own[0] ? OnFirstSectionCreated : OnSectionCreated;
        endChunk.OnStartAction += AddCheckpoints;
        foreach (var chunk in own.Append(endChunk)) selfGameChunkData[chunk] = new GameChunkData();
    }

    private static void AddSectionToTrack(List<LChunkBase> track, int sectionId, int trackId)
    {
        if (LoadSection(sectionId)?.Get<LChunkBase>() is not { } chunk)
        {
            // The track stays one section short, which makes the count check in CreateChunk reject
            // the whole course.
            LogUtil.LogError($"The course's part {sectionId} is missing.");
            return;
        }
        chunk.UpdateChunkId(sectionId, trackId);
        track.Add(chunk);
    }

    /// <summary>
    /// Needs a track with at least one section. Each section is placed from the tail of the one
    /// before, so the loop must run in track order. Without a marker the track begins at the
    /// world's origin.
    /// </summary>
    private static Vector3 PlaceTrackAndGetEnd(List<LChunkBase> track, SceneObject? startMarker)
    {
        track[0].Transform.Position = startMarker?.Transform.Position ?? default;
        for (var i = 1; i < track.Count; i++) MoveSectionTo(track[i], track[i - 1].tailObj.Transform.Position);
        return track[^1].tailObj.Transform.Position;
    }

    /// <summary>
    /// Moves the section by the gap between its head and the target, since its own origin may lie
    /// elsewhere. With the section at z = 5, its head at z = 3 and a target of z = 40, it moves by
    /// 37 to z = 42, and the head lands on 40.
    /// </summary>
    private static void MoveSectionTo(LChunkBase section, Vector3 startPosition) =>
        section.Transform.Position += startPosition - section.headObj.Transform.Position;

    private void AddCheckpoints(LChunkBase section)
    {
        // ExId is computed from the section's ChunkId, so UpdateChunkId must have run before.
        // Checkpoint 3 of section 12 gets the key 120003. If a key occurs twice, the later
        // checkpoint replaces the earlier one.
        foreach (var reborn in section.rebornControllers) selfRebornMaps[reborn.ExId] = reborn;
    }

    private void OnFirstSectionCreated(LChunkBase section)
    {
        AddCheckpoints(section);
        // The cast holds because CreateChunk rejects a course whose first section isn't a
        // StartChunk, and both tracks are loaded from the same IDs.
        selfStartPos = ((StartChunk)section).centerPos;
        if (Data.IsFennikLogin()) SelfFirstFennikSetPos();
        else if (!Group.IsOfflineRestore && hasInitSelfStartPos) MovePlayerToStart();
    }

    private void OnSectionCreated(LChunkBase section)
    {
        AddCheckpoints(section);
        foreach (var reborn in section.rebornControllers)
        {
            // Only checkpoints with a child named "God" get a tip that can be tapped. They are
            // also listed, so that OnDestoryChunk can remove their tips.
            if (reborn.Object.Find("God") is null) continue;
            GameManager.Instance.mainUI?.AddInteractiveTip(reborn.Object, Global.TAG_PKORebornGift);
            m_InteractiveTipList.Add(reborn.Object);
        }
    }

    /// <summary>Keeps the players behind the barriers until the race begins.</summary>
    private void GameStartLimit()
    {
        // The start event can arrive while there is no course. UpdateChunkData calls this method
        // again after building one.
        if (Chunk1.Count == 0) return;
        var begin = BeginTime;
        var left = begin - TimeUtil.GetServerTimeStampToMilliseconds();
        // If the race begins at 50000 and the server's time is 47000, 3000 ms are left, so the
        // barriers close and the countdown opens. For a player who comes after the start, the
        // barriers open at once and there is no countdown.
        SetBarriersClosed(left > 0);
        if (left <= 0) return;
        var arg = new ParkMegaDropCountdown.Arg { EndTime = begin, WithSound = true, Content = "比赛即将开始，请做好准备" };
        UIManager.Instance.OpenLevelWindow(UIDef.UIParkMegaDropCountdown, null, arg);
        TimerScheduler.Instance.CallAt(begin, () =>
        {
            // Keep the barriers closed if the start of the race has been postponed.
            if (begin == BeginTime) SetBarriersClosed(false);
        });
    }

    private void SetBarriersClosed(bool areClosed)
    {
        // The timer can fire after the course was removed, so an empty track or a destroyed start
        // section is skipped.
        foreach (var track in (List<LChunkBase>[])[Chunk1, Chunk2])
            if (track.FirstOrDefault() is StartChunk { IsAlive: true } start) start.SetStartColliderActive(areClosed);
    }

    private void MovePlayerToStart()
    {
        if (selfStartPos.IsAlive()) MovePlayerTo(selfStartPos);
    }

    private void MovePlayerTo(SceneObject destination)
    {
        if (Self is not { } self) return;
        // Place teammates side by side, so that they don't overlap.
        var side = Data.SelfPlayerColor switch
        {
            DefProto.Color.Cred => -Vector3.UnitX, DefProto.Color.Cblue => Vector3.UnitX, _ => Vector3.Zero
        };
        self.ForceSetPosition(destination.Transform.Position + side);
        TurnTowardsCourse(self);
    }

    /// <summary>Turns the player and the camera towards the course. All courses lead in the same direction.</summary>
    private static void TurnTowardsCourse(SelfPlayer self)
    {
        self.ForceSetRotation(0);
        CameraController.Instance?.LookForward(Vector3.UnitZ, 15);
    }
}
