namespace Client;

/// <summary>Reports how far the player gets on a parkour course, for usage statistics.</summary>
public sealed partial class ChunkController
{
    /// <summary>The piece of the course that the player stepped on last.</summary>
    private ChunkObject? currentChunkObj;

    private static string GameUid =>
        (PlatformCompatManager.Instance.IsGameRoom() ? FormTeamDataManager.Instance.GameUid : Data.SceneID).ToString();

    public void OnPlayerEnterChunk(Player player, ChunkObject piece)
    {
        if (!player.isSelf || !selfGameChunkData.TryGetValue(piece.chunk, out var entered)) return;
        var before = currentChunkObj;
        currentChunkObj = piece;
        if (before is null || before.chunk.ChunkId == piece.chunk.ChunkId || !PostSelfChunk(before.chunk, piece.chunk)) return;
        var now = piece.World.Time.RealNow;
        if (IsNormalChunk(piece.chunk) && entered.enterTime is null)
        {
            entered.enterTime = now;
            ReportEvent(TrackPointManager.EVENT_GAME_PARKOUR_CHUNK_ENTER, piece);
        }
        if (!IsNormalChunk(before.chunk) || selfGameChunkData[before.chunk] is not { leaveTime: null } passed) return;
        passed.leaveTime = now;
        ReportEvent(
            TrackPointManager.EVENT_GAME_PARKOUR_BLOCK_PASS, before,
            ("block_duration", (now - (passed.enterTime ?? 0)).ToString()), ("deadCount", passed.selfDeadCount.ToString()));
    }

    public void OnPlayerLeaveChunk(Player player, ChunkObject piece) { }

    private static bool IsNormalChunk(LChunkBase section) => section is not (StartChunk or RebornChunk or EndChunk);

    /// <param name="piece">The piece of the course where the event happened, or null if the player hasn't stepped on any piece yet.</param>
    private static void ReportEvent(string eventName, ChunkObject? piece, params (string Key, string Value)[] more)
    {
        var fields = new Dictionary<string, string>
        {
            ["trackId"] = piece is null ? "" : piece.chunk.TrackId.ToString(),
            ["chunkId"] = piece is null ? "" : piece.chunk.ChunkId.ToString(),
            ["moduleId"] = piece is null ? "" : piece.Id.ToString(),
            ["game_uid"] = GameUid,
        };
        foreach (var (key, value) in more) fields[key] = value;
        TrackPointManager.TrackPoint(eventName, fields);
    }

    /// <summary>Returns whether one section of the course comes before another on the player's track.</summary>
    private bool PostSelfChunk(LChunkBase firstSection, LChunkBase secondSection)
    {
        var track = ChoiceChunk(Group.SelfTeamID) ?? [];
        return IndexOf(firstSection) < IndexOf(secondSection);

        int IndexOf(LChunkBase chunk) => chunk == endChunk ? track.Count : track.IndexOf(chunk);
    }
}
