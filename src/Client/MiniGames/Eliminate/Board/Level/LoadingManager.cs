namespace Mellowfig.Scripts.Level;

/// <summary>Loads match-three levels and prepares them for a game.</summary>
public static class LoadingManager
{
    public static LevelData LoadForPlay(int currentLevel)
    {
        var level = LoadlLevel(currentLevel);
        level.InitTargetObjects(forPlay: true);
        return level;
    }

    public static LevelData LoadlLevel(int currentLevel)
    {
        var level = ScriptableLevelManager.LoadLevel(currentLevel)
            ?? throw new InvalidOperationException($"There is no level {currentLevel}.");
        level.CheckLayers();
        level.LoadTargetObject();
        return level;
    }
}
