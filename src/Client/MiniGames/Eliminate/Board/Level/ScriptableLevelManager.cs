namespace Mellowfig.Scripts.Level;

public static class ScriptableLevelManager
{
    /// <summary>Returns a copy of a level from its file, or null if there is no such file.</summary>
    public static LevelData? LoadLevel(int levelNumber) =>
        SubGameEliminate.Load<LevelContainer>($"Levels/Level_{levelNumber}.asset")?.levelData.DeepCopy(levelNumber);
}
