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

    /// <summary>Stores a checkpoint that the player has reached. Checkpoints of their teammate count too, except for statues.</summary>
    public void OnPlayerEnterReborn(Player player, RebornController reborn, LChunkBase chunk)
    {
        if (player.isSelf || (!reborn.needPay && player.playerData.uid == Group.GetOtherPlayerId())) AddRebornRecordList(reborn.ExId);
    }

    public void AddRebornRecordList(int id)
    {
        if (selfRebornRecordList.FirstOrDefault() != id) selfRebornRecordList.Insert(0, id);
        if (selfRebornRecordList.Count > MostRecords) selfRebornRecordList.RemoveAt(MostRecords);
        Data.UploadMachineState(selfRebornRecordList);
    }

    /// <summary>Adds checkpoints that the server has kept from before the player lost the connection.</summary>
    public void RestoreCheckpoints(IEnumerable<int> checkpointIds)
    {
        foreach (var id in checkpointIds)
            if (selfRebornRecordList.Count < MostRecords && !selfRebornRecordList.Contains(id)) selfRebornRecordList.Add(id);
    }

    /// <summary>Takes the player to their last checkpoint, or to the start if there is none.</summary>
    /// <param name="includePay">Whether the player can also return to a statue, if they have a blessing, which is a gift from their
    /// teammate.</param>
    /// <returns>The section of the course where the player is now.</returns>
    public LChunkBase? SelfPlayerGotoReborn(bool includePay)
    {
        if (Self is null || !selfStartPos.IsAlive()) return null;
        foreach (var id in selfRebornRecordList)
        {
            if (!selfRebornMaps.TryGetValue(id, out var reborn) || (reborn.needPay && !(includePay && Data.HasGoddessBuff))) continue;
            PlacePlayer(reborn.rebornPos);
            return reborn.chunkObject.chunk;
        }
        GoToStart();
        return ChoiceChunk(Group.SelfTeamID)?.FirstOrDefault();
    }

    public void OnPlayerDieByChunk(Player player, ChunkObject piece, LChunkBase chunk, string reason)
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
            Respawn();
        });
        ReportDeath(reason.Length == 0 ? "chunk" : reason);
    }

    private void OnPlayerEnterDeadPlane(Player player)
    {
        if (!player.isSelf)
        {
            CountTeammateDeath(player);
            return;
        }
        CountOwnDeath();
        Respawn();
        ReportDeath("fall");
    }

    private void Respawn() => GameService.Instance.ParkourDeath(SelfPlayerGotoReborn(true)?.ChunkId ?? -1);

    private void CountTeammateDeath(Player player)
    {
        if (!Data.SelfTeamFinished && player.playerData.uid == Group.GetOtherPlayerId()) cpDeadCount++;
    }

    private void CountOwnDeath()
    {
        if (Data.SelfTeamFinished) return;
        deadCount++;
        if (currentChunkObj is { } piece && selfGameChunkData.TryGetValue(piece.chunk, out var data)) data.selfDeadCount++;
    }

    private void ReportDeath(string reason) =>
        ReportEvent(TrackPointManager.EVENT_GAME_PARKOUR_SELF_DIE, currentChunkObj, ("reason", reason),
            ("deadCount", deadCount.ToString()));
}
