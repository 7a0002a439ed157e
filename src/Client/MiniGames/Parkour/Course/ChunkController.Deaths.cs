namespace Client;

/// <summary>Manages the checkpoints of a parkour course, and takes players back to them after a fall.</summary>
public sealed partial class ChunkController
{
    private const int MostRecords = 20;
    private const int DeathTime = 1666;

    /// <summary>The checkpoints on the player's own track and at the finish, by their number in the course.</summary>
    private readonly Dictionary<int, RebornController> selfRebornMaps = [];

    /// <summary>The numbers of the checkpoints that the player has reached, the newest first.</summary>
    private readonly List<int> selfRebornRecordList = [];

    private bool selfDie;

    public int deadCount { get; private set; }

    /// <summary>How often the player's teammate has died in this race.</summary>
    public int cpDeadCount { get; private set; }

    public IReadOnlyList<int> ReachedCheckpoints => selfRebornRecordList;

    /// <summary>
    /// Stores a checkpoint when the player or their teammate reaches it. Statues are stored only if the player reaches them.
    /// </summary>
    public void OnPlayerEnterReborn(Player player, RebornController checkpoint, LChunkBase section)
    {
        if (player.isSelf || (!checkpoint.needPay && player.playerData.uid == Group.GetOtherPlayerId()))
            AddRebornRecordList(checkpoint.ExId);
    }

    public void AddRebornRecordList(int checkpointId)
    {
        if (selfRebornRecordList.FirstOrDefault() != checkpointId) selfRebornRecordList.Insert(0, checkpointId);
        if (selfRebornRecordList.Count > MostRecords) selfRebornRecordList.RemoveAt(MostRecords);
        Data.UploadMachineState(selfRebornRecordList);
    }

    /// <summary>Restores the checkpoints that the player had reached before losing the connection.</summary>
    public void RestoreCheckpoints(IEnumerable<int> checkpointIds)
    {
        foreach (var id in checkpointIds)
            if (selfRebornRecordList.Count < MostRecords && !selfRebornRecordList.Contains(id)) selfRebornRecordList.Add(id);
    }

    /// <summary>Takes the player to their last checkpoint, or to the start if there is none. Returns that section of the course.</summary>
    /// <param name="includeStatues">Whether players with a blessing can also return to statues.</param>
    public LChunkBase? SelfPlayerGotoReborn(bool includeStatues)
    {
        if (Self is null || !selfStartPos.IsAlive()) return null;
        foreach (var id in selfRebornRecordList)
        {
            if (!selfRebornMaps.TryGetValue(id, out var reborn) || (reborn.needPay && !(includeStatues && Data.HasGoddessBuff))) continue;
            MovePlayerTo(reborn.rebornPos);
            return reborn.chunkObject.chunk;
        }
        MovePlayerToStart();
        return ChoiceChunk(Group.SelfTeamID)?.FirstOrDefault();
    }

    public void OnPlayerDieByChunk(Player player, ChunkObject piece, LChunkBase section, string reason)
    {
        if (!player.isSelf)
        {
            CountTeammateDeath(player);
            player.PlayDieAnimation();
            return;
        }
        CountOwnDeath();
        if (selfDie) return;
        selfDie = true;
        player.PlayDieAnimation();
        Self?.Freeze();
        TimerScheduler.Instance.DelayCall(DeathTime, () =>
        {
            if (hasClear || Self is not { } self) return;
            selfDie = false;
            self.UnFreeze();
            RespawnOwnPlayer();
        });
        ReportOwnDeath(reason.Length == 0 ? "chunk" : reason);
    }

    private void OnPlayerEnterDeadPlane(Player player)
    {
        if (!player.isSelf)
        {
            CountTeammateDeath(player);
            return;
        }
        CountOwnDeath();
        RespawnOwnPlayer();
        ReportOwnDeath("fall");
    }

    private void RespawnOwnPlayer() => GameService.Instance.ParkourDeath(SelfPlayerGotoReborn(true)?.ChunkId ?? -1);

    private void CountTeammateDeath(Player deadPlayer)
    {
        if (!Data.SelfTeamFinished && deadPlayer.playerData.uid == Group.GetOtherPlayerId()) cpDeadCount++;
    }

    private void CountOwnDeath()
    {
        if (Data.SelfTeamFinished) return;
        deadCount++;
        if (currentChunkObj is { } piece && selfGameChunkData.TryGetValue(piece.chunk, out var data)) data.selfDeadCount++;
    }

    private void ReportOwnDeath(string reason) =>
        ReportEvent(TrackPointManager.EVENT_GAME_PARKOUR_SELF_DIE, currentChunkObj, ("reason", reason),
            ("deadCount", deadCount.ToString()));
}
