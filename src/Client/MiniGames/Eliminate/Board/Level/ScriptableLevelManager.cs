namespace Mellowfig.Scripts.Level;

public static class ScriptableLevelManager
{
    /// <summary>A copy of the level as its file has it; none without a file.</summary>
    public static LevelData? LoadLevel(int level) =>
        SubGameEliminate.Load<LevelContainer>($"Levels/Level_{level}.asset")?.levelData.DeepCopy(level);
}
