namespace Client;

/// <summary>A section of a parkour course with a wall. Two players open it by standing on the red and the blue switch together.</summary>
public sealed class L1Chunk1 : LChunkBase
{
    public SceneObject? m_WallObj;
    public float m_MaxHideTime = 10;
    public ChunkSwitch[] m_ChunkSwitchArray = [];
    public ChunkWall wall;

    private bool m_WallIsHide;
    private double m_RecordHideTime;

    [NotASetting]
    public bool m_RecordRedTrigger { get; set; }

    [NotASetting]
    public bool m_RecordBlueTrigger { get; set; }

    /// <summary>Opens the wall if both switches are pressed, and returns whether they are.</summary>
    public bool IsTriggerAll()
    {
        if (!m_RecordRedTrigger || !m_RecordBlueTrigger) return false;
        Open();
        if (m_ChunkSwitchArray.Any(chunkSwitch => chunkSwitch.EnterPlayers.Any(player => player.isSelf))) wall.OpenWallForOthers();
        return true;
    }

    public void Open()
    {
        SetWallState(false);
        m_WallIsHide = true;
        m_RecordHideTime = World.Time.Now;
    }

    public void SetWallState(bool isWallClosed) => m_WallObj?.IsActive = isWallClosed;

    protected override void OnFrame()
    {
        if (!m_WallIsHide || World.Time.Now - m_RecordHideTime <= m_MaxHideTime) return;
        m_WallIsHide = false;
        SetWallState(true);
        foreach (var chunkSwitch in m_ChunkSwitchArray) (chunkSwitch as ChunkDoubleSwitch)?.PlayPressAnimation(-1);
    }
}
