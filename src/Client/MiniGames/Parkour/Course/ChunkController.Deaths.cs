namespace Client;

/// <summary>Checkpoints, falls, and where players go on.</summary>
public sealed partial class ChunkController
{
    private const int MostRecords = 20;
    private const int DeathTime = 1666;

    /// <summary>The checkpoints of the own track and the finish, by number.</summary>
    private readonly Dictionary<int, RebornController> selfRebornMaps = [];

    /// <summary>The checkpoints that the player has reached, newest first.</summary>
    private readonly List<int> selfRebornRecordList = [];

    private bool selfDie;

    public int deadCount { get; private set; }

    /// <summary>How often the mate was thrown off.</summary>
    public int cpDeadCount { get; private set; }

    public IReadOnlyList<int> Records => selfRebornRecordList;

    /// <summary>Free checkpoints count for both mates, a statue only for who has reached it.</summary>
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

    /// <summary>Takes over what the server has kept from before the player dropped out.</summary>
    public void Restore(IEnumerable<int> ids)
    {
        foreach (var id in ids)
            if (selfRebornRecordList.Count < MostRecords && !selfRebornRecordList.Contains(id)) selfRebornRecordList.Add(id);
    }

    /// <summary>Takes the player to the last checkpoint where they may go on, or to the start.</summary>
    /// <param name="includePay">Also to a statue, if they are blessed.</param>
    /// <returns>The part of the course where they are then.</returns>
    public LChunkBase? SelfPlayerGotoReborn(bool includePay)
    {
        if (Self is null || !selfStartPos.IsAlive()) return null;
        foreach (var id in selfRebornRecordList)
        {
            if (!selfRebornMaps.TryGetValue(id, out var reborn) || (reborn.needPay && !(includePay && Data.HasGoddessBuff))) continue;
            PlaceSelf(reborn.rebornPos);
            return reborn.chunkObject.chunk;
        }
        GoToStart();
        return ChoiceChunk(Group.SelfTeamID)?.FirstOrDefault();
    }

    public void OnPlayerDieByChunk(Player player, ChunkObject piece, LChunkBase chunk, string reason)
    {
        if (!player.isSelf)
        {
            CountMate(player);
            player.PlayDieAnimation();
            return;
        }
        CountOwn();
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
            CountMate(player);
            return;
        }
        CountOwn();
        Respawn();
        ReportDeath("fall");
    }

    private void Respawn() => GameService.Instance.ParkourDeath(SelfPlayerGotoReborn(true)?.ChunkId ?? -1);

    private void CountMate(Player player)
    {
        if (!Data.SelfTeamFinished && player.playerData.uid == Group.GetOtherPlayerId()) cpDeadCount++;
    }

    private void CountOwn()
    {
        if (Data.SelfTeamFinished) return;
        deadCount++;
        if (currentChunkObj is { } piece && selfGameChunkData.TryGetValue(piece.chunk, out var data)) data.selfDeadCount++;
    }

    private void ReportDeath(string reason) =>
        Report(TrackPointManager.EVENT_GAME_PARKOUR_SELF_DIE, currentChunkObj, ("reason", reason), ("deadCount", deadCount.ToString()));
}
