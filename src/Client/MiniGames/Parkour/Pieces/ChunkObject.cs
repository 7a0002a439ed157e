using DefProto;
using RunnerColor = DefProto.Color;

namespace Client;

/// <summary>A piece of a parkour course that is switched on while players touch it. It tells its linked pieces when this changes.</summary>
public class ChunkObject : Component, ITriggerListener
{
    private const string NamePrefix = "PKO_OBJ_";

    public LChunkBase chunk;

    /// <summary>The pieces that react to this one. Each of them also has this piece in its own list.</summary>
    public ChunkObject[] relateChunkObjects = [];

    /// <summary>The piece's number within its section of the course.</summary>
    public int Id;

    /// <summary>Whether stepping on this piece counts as progress on the course.</summary>
    public bool reportPlayerEnter = true;

    public Collider? enterBoxCollider;

    private readonly List<Player> players = [];

    public event Action<Player, ChunkObject>? playerTriggerEnterAction;

    public event Action<Player, ChunkObject>? playerTriggerExitAction;

    /// <summary>The piece's number in the whole course. It is the same on all clients.</summary>
    public long ExId { get; private set; }

    public IReadOnlyList<Player> EnterPlayers => players;

    public bool SwitchedOn { get; private set; }

    public SwitchInfo? switchOnInfo { get; private set; }

    public SwitchInfo? switchOffInfo { get; private set; }

    protected ChunkController? Course => chunk.chunkController;

    /// <summary>Seconds since the scene was created on the server. All clients get the same value.</summary>
    protected static float SecondsInScene =>
        (TimeUtil.GetServerTimeStampToMilliseconds() - (SceneMan.Instance.GetCurrentSceneController()?.SceneCreateTime ?? 0)) / 1000f;

    public static bool IsChunkObj(SceneObject thing) => thing.Name.StartsWith(NamePrefix, StringComparison.Ordinal);

    /// <summary>Returns a piece's number in the whole course. The number may overflow, but it is the same on all clients.</summary>
    public static long MakeExId(int trackId, int sectionId, int pieceId) => unchecked(trackId * 1000000000 + sectionId * 10000 + pieceId);

    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (IsChunkObj(Object) && other.Get<Player>() is { } player) PlayerTriggerEnter(player);
    }

    void ITriggerListener.OnTriggerExit(Collider other)
    {
        if (IsChunkObj(Object) && other.Get<Player>() is { } player) PlayerTriggerExit(player);
    }

    public virtual void PlayerTriggerEnter(Player player)
    {
        AddPlayer(player, null);
        if (reportPlayerEnter) Course?.OnPlayerEnterChunk(player, this);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerEnter(player, this, null);
        playerTriggerEnterAction?.Invoke(player, this);
    }

    public virtual void PlayerTriggerExit(Player player)
    {
        RemovePlayer(player, null);
        if (reportPlayerEnter) Course?.OnPlayerLeaveChunk(player, this);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerExit(player, this, null);
        playerTriggerExitAction?.Invoke(player, this);
    }

    public virtual void NetPlayerTriggerEnter(Player player, MachineData? machineData)
    {
        AddPlayer(player, machineData);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerEnter(player, this, machineData);
    }

    public virtual void NetPlayerTriggerExit(Player player, MachineData? machineData)
    {
        RemovePlayer(player, machineData);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerExit(player, this, machineData);
    }

    public virtual void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void RelateObjTriggerExit(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void EnableEnterBoxCollider(bool isEnabled) => enterBoxCollider?.Enabled = isEnabled;

    public virtual void PlayerDie(Player player, string reason) => chunk.OnPlayerDie(player, this, reason);

    protected virtual void OnSwitchOn(Player player, ChunkObject obj, MachineData? machineData)
    {
        SwitchedOn = true;
        switchOnInfo = new SwitchInfo(player.playerData.uid, machineData);
        foreach (var piece in relateChunkObjects) piece.RelateObjSwitchOn(player, this, machineData);
    }

    protected virtual void OnSwitchOff(Player player, ChunkObject obj, MachineData? machineData)
    {
        SwitchedOn = false;
        switchOffInfo = new SwitchInfo(player.playerData.uid, machineData);
        foreach (var piece in relateChunkObjects) piece.RelateObjSwitchOff(player, this, machineData);
    }

    protected virtual void OnPlayerJoinScene(List<Player> joined) { }

    /// <summary>Players who leave the scene no longer count as standing on this piece.</summary>
    protected virtual void OnPlayerExitScene(List<Player> leavingPlayers)
    {
        foreach (var player in leavingPlayers)
            if (players.Contains(player)) PlayerTriggerExit(player);
    }

    protected override void OnStart()
    {
        ExId = MakeExId(chunk.TrackId, chunk.ChunkId, Id);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        Course?.clearAction += () => EventDispatcher.RemoveListenersOf(this);
    }

    protected void RemovePlayerWithoutSwitchingOff(Player player) => players.Remove(player);

    /// <summary>
    /// Kills a red player who touches a blue piece, or a blue player who touches a red one. Returns whether the player was killed.
    /// </summary>
    protected bool KillIfWrongColor(Player player, string reason)
    {
        var color = ParkourDataManager.Instance.GetPlayerColor(player.playerData.uid);
        if (!(color == RunnerColor.Cred && ObjectNameContains("blue")) && !(color == RunnerColor.Cblue && ObjectNameContains("red")))
            return false;
        PlayerDie(player, reason);
        return true;
    }

    protected bool ObjectNameContains(string word) => Object.Name.Contains(word, StringComparison.Ordinal);

    /// <summary>Runs an action as soon as the player is in the scene, or at once if they already are.</summary>
    protected void RunWhenInScene(Action action)
    {
        if (Course is not { } course) return;
        if (course.hasEnterScene) action();
        else course.enterSceneAction += action;
    }

    /// <summary>Starts an animation at the right point, so that all players see the same movement at the same time.</summary>
    protected static void PlaySynchronized(Animator animator, string clip, float phaseShift = 0)
    {
        if (!animator.IsAlive() || animator.GetCurrentClip() is not { } playing || playing.Name != clip) return;
        animator.Play(clip, startProgress: GetSynchronizedProgress(playing, phaseShift));
    }

    /// <summary>Returns where a looping animation would be now if it had never stopped, from 0 to 1.</summary>
    protected static float GetSynchronizedProgress(AnimationClip clip, float phaseShift)
    {
        var passed = SecondsInScene + phaseShift * clip.Length;
        return passed % clip.Length / clip.Length;
    }

    private void AddPlayer(Player player, MachineData? machineData)
    {
        if (players.Count == 0) OnSwitchOn(player, this, machineData);
        if (!players.Contains(player)) players.Add(player);
    }

    private void RemovePlayer(Player player, MachineData? machineData)
    {
        players.Remove(player);
        if (players.Count == 0) OnSwitchOff(player, this, machineData);
    }

    /// <param name="uid">The player who turned the piece on or off.</param>
    /// <param name="machineData">The server's message about this player's step, or null if the client noticed the step by itself.</param>
    public sealed record SwitchInfo(long uid, MachineData? machineData);
}
