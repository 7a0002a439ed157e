using DefProto;
using RunnerColor = DefProto.Color;

namespace Client;

/// <summary>
/// A piece of a parkour course that feels who stands on it. It turns on with the first who comes and off with the last
/// who goes, and tells the pieces that it is tied to.
/// </summary>
public class ChunkObject : Component, ITriggerListener
{
    private const string NamePrefix = "PKO_OBJ_";

    public LChunkBase chunk;

    /// <summary>The pieces that it is tied to; each of them names this one, too.</summary>
    public ChunkObject[] relateChunkObjects = [];

    /// <summary>Its number within the chunk.</summary>
    public int Id;

    /// <summary>Stepping on it counts for the way through the course.</summary>
    public bool reportPlayerEnter = true;

    public Collider? enterBoxCollider;

    private readonly List<Player> players = [];

    public event Action<Player, ChunkObject>? playerTriggerEnterAction;

    public event Action<Player, ChunkObject>? playerTriggerExitAction;

    /// <summary>Its number in the whole course, the same for everybody.</summary>
    public long ExId { get; private set; }

    public IReadOnlyList<Player> EnterPlayers => players;

    public bool SwitchedOn { get; private set; }

    public SwitchInfo? switchOnInfo { get; private set; }

    public SwitchInfo? switchOffInfo { get; private set; }

    protected ChunkController? Course => chunk.chunkController;

    /// <summary>How long there has been the scene, for everybody alike.</summary>
    protected static float SecondsInScene =>
        (TimeUtil.GetServerTimeStampToMilliseconds() - (SceneMan.Instance.GetCurrentSceneController()?.SceneCreateTime ?? 0)) / 1000f;

    public static bool IsChunkObj(SceneObject thing) => thing.Name.StartsWith(NamePrefix, StringComparison.Ordinal);

    /// <summary>Numbers beyond 32 bits turn round, for all clients alike.</summary>
    public static long MakeExId(int track, int chunk, int id) => unchecked(track * 1000000000 + chunk * 10000 + id);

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
        CountIn(player, null);
        if (reportPlayerEnter) Course?.OnPlayerEnterChunk(player, this);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerEnter(player, this, null);
        playerTriggerEnterAction?.Invoke(player, this);
    }

    public virtual void PlayerTriggerExit(Player player)
    {
        CountOut(player, null);
        if (reportPlayerEnter) Course?.OnPlayerLeaveChunk(player, this);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerExit(player, this, null);
        playerTriggerExitAction?.Invoke(player, this);
    }

    public virtual void NetPlayerTriggerEnter(Player player, MachineData? machineData)
    {
        CountIn(player, machineData);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerEnter(player, this, machineData);
    }

    public virtual void NetPlayerTriggerExit(Player player, MachineData? machineData)
    {
        CountOut(player, machineData);
        foreach (var piece in relateChunkObjects) piece.RelateObjTriggerExit(player, this, machineData);
    }

    public virtual void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void RelateObjTriggerExit(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void RelateObjSwitchOn(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void RelateObjSwitchOff(Player player, ChunkObject obj, MachineData? machineData) { }

    public virtual void EnableEnterBoxCollider(bool en) => enterBoxCollider?.Enabled = en;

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

    /// <summary>Whoever leaves the race from here stands here no longer.</summary>
    protected virtual void OnPlayerExitScene(List<Player> left)
    {
        foreach (var player in left)
            if (players.Contains(player)) PlayerTriggerExit(player);
    }

    protected override void OnStart()
    {
        ExId = MakeExId(chunk.TrackId, chunk.ChunkId, Id);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        Course?.clearAction += () => EventDispatcher.Forget(this);
    }

    protected void Forget(Player player) => players.Remove(player);

    /// <summary>Red is deadly for blue runners, and blue for red ones.</summary>
    protected bool KillByColor(Player player, string reason)
    {
        var color = ParkourDataManager.Instance.GetPlayerColor(player.playerData.uid);
        if (!(color == RunnerColor.Cred && IsNamed("blue")) && !(color == RunnerColor.Cblue && IsNamed("red"))) return false;
        PlayerDie(player, reason);
        return true;
    }

    protected bool IsNamed(string word) => Object.Name.Contains(word, StringComparison.Ordinal);

    /// <summary>Does something at once, or as soon as the player has come into the scene.</summary>
    protected void OnceInScene(Action action)
    {
        if (Course is not { } course) return;
        if (course.hasEnterScene) action();
        else course.enterSceneAction += action;
    }

    /// <summary>Has an animation run as it does for everybody: by the time since the scene began.</summary>
    protected static void PlayInPhase(Animator animator, string clip, float ahead = 0)
    {
        if (!animator.IsAlive() || animator.CurrentClip() is not { } playing || playing.Name != clip) return;
        animator.Play(clip, share: ShareForAll(playing, ahead));
    }

    /// <summary>How far a clip that nobody holds up has come in its running pass.</summary>
    protected static float ShareForAll(AnimationClip clip, float ahead)
    {
        var passed = SecondsInScene + ahead * clip.Length;
        return passed % clip.Length / clip.Length;
    }

    private void CountIn(Player player, MachineData? machineData)
    {
        if (players.Count == 0) OnSwitchOn(player, this, machineData);
        if (!players.Contains(player)) players.Add(player);
    }

    private void CountOut(Player player, MachineData? machineData)
    {
        players.Remove(player);
        if (players.Count == 0) OnSwitchOff(player, this, machineData);
    }

    /// <param name="uid">Who has caused it.</param>
    /// <param name="machineData">The server's message that told of it, if any.</param>
    public sealed record SwitchInfo(long uid, MachineData? machineData);
}
